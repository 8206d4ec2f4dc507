/** The possible outcomes of talking to a customer, and the texts and limits of their form. */

const outcome = <Code extends string>(code: Code, name: string) => Object.freeze({ code, name })

export const OUTCOME_OPTIONS = Object.freeze([
  outcome('resumed', '恢复下单'),
  outcome('promise_pay', '答应付款'),
  outcome('switched', '换了货源'),
  outcome('price', '嫌价高'),
  outcome('quality', '质量或售后问题'),
  outcome('closed', '店关了不做了'),
  outcome('unreachable', '联系不上'),
  outcome('other', '其他'),
])

export const OUTCOME_TEXT = Object.freeze({
  pickError: '先选一个跟进结果',
  dateError: '选了「答应付款」要选付款日期',
  otherError: '选了「其他」要写一句话',
  noteMax: 100,
})
