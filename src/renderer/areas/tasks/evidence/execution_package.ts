/** The materials that are prepared for a task, such as scripts, steps and links. */
import { num, obj } from '../../../../core/tools/readers'
import { textByStatus } from '../../../base/requests/status_text'
import { evidenceLabel, evidenceText } from './evidence_text'

export interface EvidenceBundle {
  readonly todoId: number
  readonly available: boolean
  readonly materials: readonly { readonly label: string; readonly text: string }[]
}

/** Null if the response is malformed or about another task. */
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

/** Message for a failed load of the materials. */
export const packageFailureText = textByStatus(
  { 403: '没有权限查看', 404: '这条任务的依据还没开通查看' },
  '数据服务暂时不可用',
)
export const NO_MATERIALS = '这条任务没有执行材料'

export const hasMaterials = ({ available, materials }: EvidenceBundle): boolean =>
  available && materials.length > 0
