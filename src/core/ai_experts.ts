const expert = <Key extends string>(key: Key, title: string, hint: string, icon: string) =>
  Object.freeze({ key, title, hint, icon })

/** The assistant's experts, each for one area of the business. */
export const V2_EXPERTS = Object.freeze([
  expert('jingying', '经营参谋', '看全局、排先后', 'biz'),
  expert('kehu', '客户专家', '谁该先联系', 'cust'),
  expert('tuiguang', '推广专家', '钱花在哪、效果', 'promo'),
  expert('shangpin', '商品专家', '卖得好不好', 'goods'),
])
export type V2Expert = (typeof V2_EXPERTS)[number]
export type V2ExpertKey = V2Expert['key']

export const expertOf = (key: string | null): V2Expert | null =>
  V2_EXPERTS.find((each) => each.key === key) ?? null

/** Finds the expert of a conversation by its title, such as "客户专家 · …". */
export const expertFromTitle = (title: string): V2Expert | null =>
  V2_EXPERTS.find((each) => title.startsWith(`${each.title} · `)) ?? null
