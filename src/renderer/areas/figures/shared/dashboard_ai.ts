/** What the assistant makes of the figures: a judgement with its scripts, or a short brief. */
import { filled, isObj, kept, list, obj, str } from '../../../../core/tools/readers'
import type { Rec } from '../../../../core/tools/readers'
import { shape, text } from '../../../../core/tools/shapes'
import { currentCid, dashboardBlock } from './dashboard'
import { blockData, draftData } from './dashboard_blocks'

const readBriefItem = shape({ text: filled }, { title: text })
const readSummary = shape({}, { headline: text, toAll: text, holidayNote: text })

/** Null while there is none, and when the block holds a whole judgement instead. */
export function dashboardBrief(company = currentCid()) {
  const block = dashboardBlock('ai_brief', company)
  const data = obj(draftData(block)) ?? {}
  if (block === undefined || isObj(data.summary)) return null
  return {
    status: text(data.status) || (block.state === 'not_generated' ? 'not_generated' : ''),
    asOf: filled(data.data_date) ?? block.asOf,
    generatedAt: str(data.generated_at),
    items: kept(data.items, readBriefItem),
    url: str(data.url),
  }
}

const judgementData = (company: string): Rec | null => {
  const own = obj(blockData(dashboardBlock('ai', company)))
  const brief = obj(blockData(dashboardBlock('ai_brief', company)))
  return own ?? (isObj(brief?.summary) ? brief : null)
}

/** The judgement; the sentences of the brief serve as its headline while it has no summary. */
export function dashboardAi(company = currentCid()) {
  const data = judgementData(company)
  const brief = dashboardBrief(company)
  const headline = brief?.items.map((item) => `${item.title}：${item.text}`).join('；')
  const summary = readSummary(data?.summary)
  if (data === null && !headline) return null
  return {
    summary: summary ?? (headline ? { headline, toAll: '', holidayNote: '' } : null),
    blocks: list(data?.blocks).map((each) => obj(each) ?? {}),
    scripts: kept(data?.scripts, obj),
    asOf: filled(data?.as_of) ?? brief?.asOf ?? null,
    model: filled(data?.ai_model),
  }
}
