/** Reads the model tiers of the assistant's first API version. No screen uses them yet. */
import { isAiV2Tier } from '../../../../core/ai_events'
import type { AiV2Tier } from '../../../../core/ai_events'
import { nonBlank, validEntries, obj } from '../../../../core/tools/readers'

/**
 * The built-in tiers appear in this order.
 */
export const AI_TIERS: readonly AiV2Tier[] = Object.freeze(['pro', 'eco'])
export const TIER_DEFAULT: AiV2Tier = 'eco'
/**
 * `FALLBACK_TIERS` is built while the module loads and reads these labels through `tierOption`, so
 * they must be declared above it.
 */
export const TIER_LABELS: Readonly<Record<AiV2Tier, string>> = Object.freeze({
  pro: '顶级模型',
  eco: '经济模型',
})

export interface ModelOption {
  readonly id: string
  readonly name: string
}

export interface AiTierOption {
  readonly tier: AiV2Tier
  readonly label: string
  readonly available: boolean
  readonly supportsImage: boolean
  readonly models: readonly ModelOption[]
  /**
   * Null unless the service names a model that is also in `models`.
   */
  readonly defaultModel: string | null
}

export interface AiTierOptions {
  /**
   * Can name a tier that is absent from `tiers`, as when only `pro` is reported without a default.
   */
  readonly defaultTier: AiV2Tier
  readonly tiers: readonly AiTierOption[]
  /** False for the built-in tiers. */
  readonly loaded: boolean
}

export function modelOption(value: unknown): ModelOption | null {
  const model = obj(value)
  const id = nonBlank(model?.id)
  return id === null ? null : Object.freeze({ id, name: nonBlank(model?.name) ?? id })
}

/**
 * Also builds the fallback tiers from just `tier` and `supports_image`, so every other field needs
 * a default: a missing `available` means true, and a missing label comes from `TIER_LABELS`. An
 * unknown tier gives null and is skipped.
 */
export function tierOption(value: unknown): AiTierOption | null {
  const option = obj(value)
  const tier = option?.tier
  if (!isAiV2Tier(tier)) return null
  const models = validEntries(option?.models, modelOption)
  return Object.freeze({
    tier,
    label: nonBlank(option?.label) ?? TIER_LABELS[tier],
    available: option?.available !== false,
    supportsImage: option?.supports_image === true,
    models,
    defaultModel: models.find(({ id }) => id === option?.default_model)?.id ?? null,
  })
}

/** Used when the service reports no tiers. */
export const FALLBACK_TIERS: AiTierOptions = Object.freeze({
  defaultTier: TIER_DEFAULT,
  tiers: validEntries(
    AI_TIERS.map((tier) => ({ tier, supports_image: tier === 'pro' })),
    tierOption,
  ),
  loaded: false,
})

export function parseTiers(data: unknown): AiTierOptions {
  const response = obj(data)
  const tiers = validEntries(response?.tiers, tierOption)
  // One valid tier is enough to avoid the fallback; invalid neighbours are dropped silently.
  if (tiers.length === 0) return FALLBACK_TIERS
  const wanted = response?.default_tier
  return Object.freeze({
    defaultTier: isAiV2Tier(wanted) ? wanted : TIER_DEFAULT,
    tiers,
    loaded: true,
  })
}
