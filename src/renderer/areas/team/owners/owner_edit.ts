/** One opening of the form that says who looks after a shop. */
import { watch } from 'vue'
import { num, obj } from '../../../../core/tools/readers'
import type { ApiResult } from '../../../../shared/records'
import type { ScreenMeans } from '../../../base/models/screen_means'
import { textByStatus } from '../../../base/requests/status_text'
import { createForm } from '../../../kit/dialogs/form'
import type { Refusal } from '../../../kit/dialogs/form'
import { primaryAmong } from './shop_owners'
import type { ShopOwnerRow } from './shop_owners'
import type { ShopOwnersApi } from './shop_owners_api'

export const FORBIDDEN = '没有权限查看：店铺负责人只对总部和分公司老板开放。'

const saveFailure = textByStatus({ 403: FORBIDDEN, 404: '这项功能还没开通' }, '保存没成功', true)

export type EditMode = 'save' | 'dispatch'
interface EditFields {
  owners: string[]
  primary: string
}
export interface OwnerEdit {
  readonly shop: ShopOwnerRow
  readonly mode: EditMode
  readonly form: ReturnType<typeof createForm<EditFields>>
}

function savedText(answer: ApiResult, isPlain: boolean): string {
  if (isPlain) return '已保存负责人；自动派单暂时没开，已有的行没有自动改派。'
  const dispatch = obj(obj(answer.data)?.dispatch)
  if (dispatch === null) return '已保存负责人。'
  const [assigned, skipped, missed] = ['assigned', 'skipped', 'failed'].map(
    (key) => num(dispatch[key]) ?? 0,
  )
  return `已保存负责人；自动派 ${assigned} 行，跳过 ${skipped} 行，失败 ${missed} 行。`
}

export interface OwnerEditDeps extends Pick<ScreenMeans, 'toast' | 'who'> {
  readonly owners: Pick<ShopOwnersApi, 'save' | 'saveAndDispatch'>
  /** Gets what came of it. */
  readonly saved: (told: string) => void
}

export function createOwnerEdit(
  shop: ShopOwnerRow,
  mode: EditMode,
  company: string,
  { owners, saved, toast, who }: OwnerEditDeps,
): OwnerEdit {
  const chosen = shop.owners.filter(({ valid }) => valid).map(({ personNo }) => personNo)
  let told = ''
  const form = createForm<EditFields>(
    { owners: chosen, primary: primaryAmong(chosen, shop.primary) },
    {
      who,
      toast,
      async save(fields, { isSame }): Promise<string | Refusal<EditFields> | null> {
        if (fields.owners.length > 1 && fields.primary === '')
          return { text: '一家店配了多位负责人时，要指定一个主负责人', fields: ['primary'] }
        const item = {
          shop_code: shop.shopCode,
          person_nos: fields.owners,
          primary: fields.primary || null,
        }
        const update = { items: [item] } as const
        const first =
          mode === 'dispatch'
            ? await owners.saveAndDispatch(company, update)
            : await owners.save(company, update)
        // An older service only keeps the owners.
        const isPlain = mode === 'dispatch' && first.status === 404
        if (!isSame()) return null
        const answer = isPlain ? await owners.save(company, update) : first
        told = savedText(answer, isPlain)
        return answer.ok ? null : saveFailure(answer)
      },
      done: () => saved(told),
    },
  )
  // The form's fields are reactive: the first owner follows the choice of owners.
  watch(
    () => [...form.fields.owners],
    (now) => (form.fields.primary = primaryAmong(now, form.fields.primary)),
  )
  return { shop, mode, form }
}
