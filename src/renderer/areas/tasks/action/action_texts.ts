/** The texts of the action dialog. */
import { rowIdentity, rowLabels } from '../shared/card_rows'
import { JST_BOSS_CATEGORY } from '../shared/product_follow'
import type { ActionSubject, TaskActionKind } from './action_fields'

const TITLES: Readonly<Record<TaskActionKind, string>> = {
  claim: '接单',
  report: '回报进展',
  submit: '提交验收',
  block: '阻塞',
  drop: '申请不做',
  assign: '改派',
  approve: '批准，派给运营',
  reject: '退回重做',
  accept: '验收通过',
  resume: '继续处理',
  reopen: '重新打开',
  'sync-effective': '人工接管 · 确认来源已生效',
  'sync-rejected': '人工接管 · 判定来源没生效',
  handle: '填写这一行的办理结果',
}

const CONCLUSIONS: Readonly<Partial<Record<TaskActionKind, string>>> = {
  'sync-effective': '来源已生效，照常往下走',
  'sync-rejected': '确认没生效，回滚到提交前',
}

const reports = (kind: TaskActionKind) => kind === 'report' || kind === 'submit'

/** These actions have no fields, so the dialog asks for confirmation. */
const NEEDS_CONFIRMATION: readonly TaskActionKind[] = [
  'claim',
  'resume',
  'reopen',
  'accept',
  'sync-effective',
  'sync-rejected',
]

/** The label of a single row, or the number of rows. */
function rowsText({ task, rows }: ActionSubject): string {
  const [row] = rows
  if (!row) return ''
  if (rows.length > 1) return `已选 ${rows.length} 行`
  return rowLabels(task.rows).get(rowIdentity(row)) ?? ''
}

export function textsFor(subject: ActionSubject) {
  const { kind, task, rows } = subject
  const title = kind === 'handle' && task.cardCategory === JST_BOSS_CATEGORY ? '拍板' : TITLES[kind]
  const question =
    rows.length > 0 || NEEDS_CONFIRMATION.includes(kind)
      ? `确认${title}${rows.length > 0 ? '' : '这件任务'}？动作会往时间线追加一条，之后不能改。`
      : undefined
  // The question already says that the action can't be undone.
  const final = question ? '' : '这一步会记到时间线，之后不能改。'
  const lead = reports(kind) ? '办完再交；动作会往时间线追加一条。' : final
  return {
    title,
    lead: [rowsText(subject), lead].filter(Boolean).join(' · '),
    question,
    conclusion: CONCLUSIONS[kind],
    done: `已${title}`,
  }
}
