/** Describes data that the assistant can't provide, with the reasons. */

interface Gap {
  readonly subject: string
  readonly reason: string
}

const MODEL: Gap = { subject: '模型的单次价格和数据截至时间', reason: '目前未提供这些记录' }
export const NO_SOURCES: Gap = {
  subject: '本次回答的数字出处',
  reason: '这次回答没有提供出处记录',
}

export const noQuickQuestions = (failure: string): Gap => ({
  subject: '已保存的常用问题',
  reason: `${failure}；可以先用快捷问法填写问题`,
})

export const noShops = (reason: string): Gap => ({ subject: '按店提问的店铺清单', reason })

/** Joins the gaps into one. `MODEL` is always included, as its data are never available. */
export function assistantGapsOf(...others: readonly Gap[]): Gap {
  const gaps = [MODEL, ...others]
  return {
    subject: gaps.map(({ subject }) => subject).join('、'),
    reason: gaps.map(({ subject, reason }) => `${subject}：${reason}`).join('；'),
  }
}
