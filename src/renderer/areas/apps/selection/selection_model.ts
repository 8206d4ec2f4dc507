import { computed, reactive, shallowRef } from 'vue'
import { lookup } from '../../../../core/tools/readers'
import type { ApiResult } from '../../../../shared/records'
import { createLoad } from '../../../base/model_kit/load'
import { readResponse } from '../../../base/model_kit/load_result'
import type { ScreenDeps } from '../../../base/model_kit/screen_deps'
import { identityText, tdRoleOf } from '../../../base/roles'
import type { openInBrowser } from '../../../routes/external_sites/sites'
import { pushRecent, readRecent } from './openings'
import type { Opening } from './openings'
import { parseIntents, parseProducts, selectionFailureText } from './selection_data'

/** The sites that this screen can open. Stored openings refer to them by these keys. */
const ENTRIES = Object.freeze({
  xuanpin: { name: '选品中心', site: 'ai' },
  passport: { name: '通行证设置', site: 'id' },
})
type Entry = keyof typeof ENTRIES

export interface SelectionDeps extends Pick<ScreenDeps, 'person' | 'now'> {
  readonly requests: {
    readonly products: () => Promise<ApiResult>
    readonly intents: () => Promise<ApiResult>
  }
  readonly entryUrl: (site: string) => string | null
  readonly openSite: typeof openInBrowser
}

export function createSelection({ requests, person, now, entryUrl, openSite }: SelectionDeps) {
  const personNo = person()?.person_no ?? null
  const stored = readRecent(personNo)
  const recent = shallowRef(stored ?? [])

  /** Why a site can't be opened; null if it can. */
  function disabledReasonOf(key: string): string | null {
    const entry = lookup(ENTRIES, key)
    if (entry === undefined) return '这个入口暂时打不开'
    if (key === 'xuanpin' && ['admin', null].includes(tdRoleOf(person())))
      return '当前身份不能打开选品中心：平台管理员没有这个入口'
    return entryUrl(entry.site) === null ? `${entry.name}地址还没登记，暂时打不开` : null
  }

  async function open(key: Entry) {
    const { name, site } = ENTRIES[key]
    const identity = identityOf()
    const result = await openSite(entryUrl(site), name, key)
    if (result === 'unknown') return
    recent.value = pushRecent(personNo, { key, entry: name, at: now(), identity, result })
  }

  const identityOf = () => {
    const me = person()
    return me ? identityText(me) : '身份暂时没有'
  }

  return Object.freeze({
    products: createLoad({
      ask: async () => readResponse(await requests.products(), parseProducts, selectionFailureText),
    }),
    intents: createLoad({
      ask: async () => readResponse(await requests.intents(), parseIntents, selectionFailureText),
    }),
    state: reactive({
      recent,
      /** True if the stored openings are malformed, until a new opening is added. */
      isRecentLost: computed(() => stored === null && recent.value.length === 0),
      disabledReason: computed(() => disabledReasonOf('xuanpin')),
      url: computed(() => entryUrl(ENTRIES.xuanpin.site)),
    }),
    disabledReasonOf,
    open: () => open('xuanpin'),
    reopen: ({ key }: Opening) => open(key as Entry),
  })
}
