import { shallowReactive } from 'vue'
import { isObj, validEntries, obj, readable, str } from '../../../core/tools/readers'
import type { Rec } from '../../../core/tools/readers'
import type { ApiResult } from '../../../shared/records'
import { mayLeave } from '../../base/leave_guards'
import type { ViewAsApi } from '../../base/requests/view_as_api'
import { writeFailureText } from '../../base/requests/write_failure'

/** A company, and the roles there that the person may view the client as. */
export interface ViewOption {
  readonly company_id: string
  readonly company_name: string
  readonly roles: readonly { readonly role: string; readonly role_name: string }[]
}

function roleOf(raw: unknown) {
  const role = isObj(raw) ? str(raw.role) : null
  return role === null ? null : { role, role_name: str((raw as Rec).role_name) ?? role }
}

function optionOf(raw: unknown): ViewOption | null {
  const company_id = isObj(raw) ? str(raw.company_id) : null
  if (company_id === null) return null
  const { company_name, roles } = raw as Rec
  return {
    company_id,
    company_name: str(company_name) ?? company_id,
    roles: validEntries(roles, roleOf),
  }
}

export interface ViewAsSwitchDeps {
  readonly views: ViewAsApi
  /** Reloads the window's page, so that it starts again as the chosen role. */
  readonly reload: () => void
  readonly showError: (text: string) => void
}

/** Lets the user view the client as somebody else, and return to their own role. */
export function createViewAsSwitch({ views, reload, showError }: ViewAsSwitchDeps) {
  const state = shallowReactive({
    open: false,
    busy: false,
    error: '',
    options: [] as readonly ViewOption[],
  })

  async function open() {
    state.error = ''
    state.open = true
    if (state.options.length > 0) return
    state.busy = true
    const { ok, data, error } = await views.options()
    state.busy = false
    const options = ok ? readable(obj(data)?.items, optionOf) : null
    state.options = options ?? []
    if (options === null) state.error = error || '视角清单没取到'
  }

  /**
   * Switches the role and reloads the window. Resolves to an error message, or to null on success
   * or if the person decides to stay because of unsent text or running work.
   */
  async function change(
    send: () => Promise<ApiResult>,
    failure: string,
    about = '',
  ): Promise<string | null> {
    state.busy = true
    const response = (await mayLeave()) && (await send())
    state.busy = false
    if (!response) return null
    if (!response.ok) return writeFailureText(response, response.error || failure, about)
    reload()
    return null
  }

  async function viewAs(company_id: string, role: string) {
    state.error = (await change(() => views.begin(company_id, role), '切换失败')) ?? ''
  }

  async function stop() {
    const failure = await change(views.stop, '退出失败', '退出只读')
    if (failure !== null) showError(failure)
  }

  return Object.freeze({ state, open, close: () => (state.open = false), viewAs, stop })
}

export type ViewAsSwitch = ReturnType<typeof createViewAsSwitch>
