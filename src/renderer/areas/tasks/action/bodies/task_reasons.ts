/** The reasons for blocking a task or for asking to drop it. */

export interface TaskReason {
  readonly code: string
  readonly name: string
  /** An explanation, shown once the reason is selected. */
  readonly desc: string
}

const reason = (code: string, name: string, desc = ''): TaskReason =>
  Object.freeze({ code, name, desc })

const BLOCK_REASONS = Object.freeze([
  reason('wait_boss', '等老板拍板'),
  reason('wait_platform', '等平台审核'),
  reason('wait_colleague', '等同事或仓库配合'),
  reason('no_permission', '没权限或账号'),
  reason('other', '其他'),
])

const DROP_REASONS = Object.freeze([
  reason('data_wrong', '数据不对', '数没到、口径不对或抽数滞后'),
  reason('judgment_wrong', '判断不对', '数是对的，AI 的结论不对'),
  reason('action_infeasible', '动作做不到', '缺货、平台不让改、没有权限'),
  reason('timing_wrong', '时机不对', '正在大促、清仓或换季'),
  reason('already_known', '早就知道了', '已经在处理'),
  reason('not_applicable', '不适用本店'),
  reason('duplicate', '和别的待办重复'),
  reason('not_worth', '不划算'),
  reason('other', '其他', '要写清楚'),
])

export const REASON_DIALOG = Object.freeze({
  block: { title: '卡住了', okText: '提交', codes: BLOCK_REASONS },
  drop: { title: '有异议（不做）', okText: '提交', codes: DROP_REASONS },
})

export const REASON_PICK_ERROR = '先选一个原因'
export const REASON_OTHER_ERROR = '选了「其他」要写一句原因'
/** Maximum length of the explanation that the user adds, in characters. */
export const REASON_MAX = 200
