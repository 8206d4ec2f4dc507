/** What has been prepared for whoever does a task: scripts, steps, links. */
import { num, obj } from '../../../../core/tools/readers'
import { textByStatus } from '../../../base/requests/status_text'
import { evidenceLabel, evidenceText } from './evidence_text'

export interface EvidenceBundle {
  readonly todoId: number
  readonly available: boolean
  readonly materials: readonly { readonly label: string; readonly text: string }[]
}

/** Null for an answer that is about another task, or can't be read. */
export function evidenceBundleOf(response: unknown, todoId: number): EvidenceBundle | null {
  const data = obj(response)
  if (data === null || num(data.todo_id) !== todoId || typeof data.available !== 'boolean')
    return null
  const materials = Object.entries(obj(obj(data.evidence)?.execution_package) ?? {})
  return {
    todoId,
    available: data.available,
    materials: materials.map(([key, value]) => ({
      label: evidenceLabel(key),
      text: evidenceText(value),
    })),
  }
}

/** Why there are no materials to show. */
export const packageFailureText = textByStatus(
  { 403: '没有权限查看', 404: '这条任务的依据还没开通查看' },
  '数据服务暂时不可用',
)
export const NO_MATERIALS = '这条任务没有执行材料'

export const hasMaterials = ({ available, materials }: EvidenceBundle): boolean =>
  available && materials.length > 0
