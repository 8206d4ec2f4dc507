/*
 * Serves what a person sees before asking: a fixed tip, ready-made questions, and the shops and
 * companies to choose from. The questions depend on the `expert` parameter, while the shops depend
 * on who is asking and on the company in the query.
 */
import type { Call } from '../../calls'
import { seesAll } from '../../calls'
import { COMPANIES } from '../../data/companies'
import type { Routes } from '../../router'
import { scopeOf } from '../../scope'

/**
 * Keyed by the `expert` parameter, and `all` is used when that is missing. Ids are positions
 * counted from 1, so they repeat between experts.
 */
const QUICK: Readonly<Record<string, readonly (readonly [title: string, question: string])[]>> = {
  all: [
    ['昨天经营情况', '查看昨天的经营情况，并说明还缺哪些数据'],
    ['利润为什么变了', '这周扣推广后利润为什么变了？先做哪几件事'],
    ['退货集中在哪', '最近 30 天退货集中在哪几款商品'],
  ],
  jingying: [['先做哪三件事', '今天最该先做的三件事是什么']],
  kehu: [['先联系谁', '哪些老客户该联系了，先联系谁']],
  tuiguang: [['该停哪些计划', '哪些推广计划该停了']],
  shangpin: [['哪几款要起量', '哪几款商品要起量了']],
}

/** Help with asking: a tip, frequent questions, and the shops to ask about. */
export const HINT_ROUTES: Routes<Call> = {
  'GET /api/ai/v2/tip': () => ({ text: '先问利润为什么变了。\n再问先做哪几件事。' }),

  'GET /api/ai/v2/quick': ({ query }) => ({
    items: (QUICK[query.get('expert') ?? 'all'] ?? []).map(([title, question], at) => ({
      id: at + 1,
      title,
      question,
    })),
  }),

  /** People who see all companies get shops only after choosing a company. */
  'GET /api/ai/shops'({ viewer, query }) {
    // The companies on offer don't shrink after a choice for people who see all of them, so they
    // can still switch.
    const { company } = scopeOf({ viewer, query })
    const companies = seesAll(viewer) ? COMPANIES : company ? [company] : []
    return {
      items: (company?.shops ?? []).map(({ code, name }) => ({ shop_code: code, shop_name: name })),
      companies: companies.map(({ id, name }) => ({ company_id: id, company_name: name })),
      note: '',
    }
  },
}
