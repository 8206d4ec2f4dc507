/** The form for a shop's owners, created for each opening of the dialog. */
import { shallowReactive, watch } from 'vue'
import { num, obj } from '../../../../core/tools/readers'
import type { ApiResult } from '../../../../shared/records'
import { readResponse } from '../../../base/model_kit/load_result'
import type { ScreenDeps } from '../../../base/model_kit/screen_deps'
import { writeFailureText } from '../../../base/requests/write_failure'
import { createForm } from '../../../kit/dialogs/form'
import type { Refusal } from '../../../kit/dialogs/form'
import { whyFailed } from '../supervision/team_texts'
import { ownerText, primaryAmong, primaryText, shopOwnerViewOf } from './shop_owners'
import type { ShopOwnerRow, ShopOwnerView } from './shop_owners'
import type { ShopOwnersApi } from './shop_owners_api'

export const FORBIDDEN = '没有权限查看：店铺负责人只对总部和分公司老板开放。'

const saveFailure = whyFailed('保存没成功', { 403: FORBIDDEN, 404: '这项功能还没开通' })

export type EditMode = 'save' | 'dispatch'
interface EditFields {
  owners: string[]
  primary: string
}
export interface OwnerEdit {
  readonly mode: EditMode
  /** The shop as last loaded. */
  readonly shop: ShopOwnerRow
  /** The people who can be chosen as owners. */
  readonly people: ShopOwnerView['people']
  readonly form: ReturnType<typeof createForm<EditFields>>
}

/**
 * A shop's owners as form fields. Deactivated owners are left out, so that the next save removes
 * them.
 */
function chosenOf({ owners, primary }: ShopOwnerRow): EditFields {
  const chosen = owners.filter(({ valid }) => valid).map(({ personNo }) => personNo)
  return { owners: chosen, primary: primaryAmong(chosen, primary) }
}

const isSameChoice = (one: EditFields, other: EditFields) =>
  one.primary === other.primary &&
  one.owners.toSorted().join('|') === other.owners.toSorted().join('|')

/** Merges the changes made in this form into the owners that a colleague has saved meanwhile. */
function mergeChoices(theirs: EditFields, mine: EditFields, before: EditFields): EditFields {
  const owners = [
    ...theirs.owners.filter((each) => mine.owners.includes(each) || !before.owners.includes(each)),
    ...mine.owners.filter((each) => ![...theirs.owners, ...before.owners].includes(each)),
  ]
  const { primary } = mine.primary === before.primary ? theirs : mine
  return { owners, primary: primaryAmong(owners, primary) }
}

function savedText(response: ApiResult, isPlain: boolean): string {
  if (isPlain) return '已保存负责人；自动派单暂时没开，已有的行没有自动改派。'
  const dispatch = obj(obj(response.data)?.dispatch)
  if (dispatch === null) return '已保存负责人。'
  const [assigned, skipped, missed] = ['assigned', 'skipped', 'failed'].map(
    (key) => num(dispatch[key]) ?? 0,
  )
  return `已保存负责人；自动派 ${assigned} 行，跳过 ${skipped} 行，失败 ${missed} 行。`
}

export interface OwnerEditDeps extends Pick<ScreenDeps, 'toast' | 'who'> {
  readonly owners: Pick<ShopOwnersApi, 'view' | 'save' | 'saveAndDispatch'>
  /** Called after a save with a message about the result. */
  readonly saved: (message: string) => void
}

export function createOwnerEdit(
  start: Pick<OwnerEdit, 'shop' | 'people' | 'mode'>,
  company: string,
  { owners, saved, toast, who }: OwnerEditDeps,
): OwnerEdit {
  const { mode } = start
  const { shopCode } = start.shop
  let message = ''

  /**
   * Reloads the shop before saving. If a colleague has changed its owners, merges both changes into
   * the form and returns a warning. Returns the reason if the reload fails.
   */
  async function checkForChanges(fields: EditFields): Promise<string | null> {
    const { data, text } = readResponse(await owners.view(company), shopOwnerViewOf, saveFailure)
    if (data === null) return text
    // A shop can be missing if it has no owners and the service can't read its shop directory.
    const shop = data.shops.find((each) => each.shopCode === shopCode) ?? {
      ...edit.shop,
      owners: [],
      primary: '',
    }
    const [before, theirs] = [chosenOf(edit.shop), chosenOf(shop)]
    Object.assign(edit, { shop, people: data.people })
    if ([before, fields].some((each) => isSameChoice(each, theirs))) return null
    Object.assign(fields, mergeChoices(theirs, fields, before))
    const first = theirs.owners.length > 1 ? `，主负责人${primaryText(shop)}` : ''
    return `负责人刚有人改过，现在是${ownerText(shop)}${first}。上面已更新，核对后再保存`
  }

  const form = createForm<EditFields>(chosenOf(start.shop), {
    who,
    toast,
    async save(fields, { isSame }): Promise<string | Refusal<EditFields> | null> {
      if (fields.owners.length > 1 && fields.primary === '')
        return { text: '一家店配了多位负责人时，要指定一个主负责人', fields: ['primary'] }
      const problem = await checkForChanges(fields)
      if (problem !== null || !isSame()) return problem
      const item = {
        shop_code: shopCode,
        person_nos: fields.owners,
        primary: fields.primary || null,
      }
      const update = { items: [item] } as const
      const first =
        mode === 'dispatch'
          ? await owners.saveAndDispatch(company, update)
          : await owners.save(company, update)
      // An older service can't assign the shop's tasks, but can still save the owners.
      const isPlain = mode === 'dispatch' && first.status === 404
      if (!isSame()) return null
      const response = isPlain ? await owners.save(company, update) : first
      message = savedText(response, isPlain)
      return response.ok ? null : writeFailureText(response, saveFailure(response))
    },
    done: () => saved(message),
  })
  // Clears the main owner when that person is deselected. A single owner becomes the main owner.
  watch(
    () => [...form.fields.owners],
    (now) => (form.fields.primary = primaryAmong(now, form.fields.primary)),
  )
  const edit = shallowReactive({ ...start, form })
  return edit
}
