import { shallowReactive } from 'vue'
import { shanghaiDate } from '../../../../core/tools/days'
import type { Bridge } from '../../../../shared/channels'
import type { Api } from '../../../base/requests/api'
import { appFailureText } from '../../../base/requests/status_text'
import type { saveCsv } from '../../../base/save_file'
import type { ShowToast } from '../../../base/toasts'
import { deviceRows, deviceSheet, parseSessions } from './login_devices'
import type { DeviceRow } from './login_devices'

export type Devices =
  | { readonly kind: 'loading' }
  | { readonly kind: 'failed'; readonly text: string }
  | { readonly kind: 'ready'; readonly rows: readonly DeviceRow[]; readonly note: string }

export const NO_PASSPORT = '通行证设置地址还没登记，暂时打不开'

export interface AccountDeps {
  readonly api: Pick<Api, 'get'>
  readonly openLink: Bridge['openLink']
  /** Where people change their password; null when the installation names no such site. */
  readonly passportUrl: () => string | null
  readonly saveCsv: typeof saveCsv
  readonly toast: ShowToast
  readonly now: () => number
}

/** Who is signed in, and on which devices. */
export function createAccount({ api, openLink, passportUrl, saveCsv, toast, now }: AccountDeps) {
  const state = shallowReactive({ devices: { kind: 'loading' } as Devices })

  async function loadSessions() {
    state.devices = { kind: 'loading' }
    const answer = await api.get('/api/auth/sessions')
    if (!answer.ok) {
      state.devices = { kind: 'failed', text: appFailureText(answer) }
      return
    }
    const list = parseSessions(answer.data)
    state.devices = list
      ? { kind: 'ready', rows: deviceRows(list.sessions, now()), note: list.note }
      : { kind: 'failed', text: '登录设备暂时取不到，请刷新重试' }
  }

  function exportDevices() {
    const rows = state.devices.kind === 'ready' ? state.devices.rows : []
    if (rows.length === 0) {
      toast.error('还没有可导出的登录设备')
      return
    }
    saveCsv(`登录设备_${shanghaiDate(0, now())}.csv`, deviceSheet(rows))
    toast.success('已导出登录设备')
  }

  async function openPassport() {
    const url = passportUrl()
    if (url === null) {
      toast.warning(NO_PASSPORT)
      return
    }
    const { kind } = await openLink(url)
    if (kind !== 'browser') toast.error('通行证设置暂时打不开，请稍后再试')
  }

  return Object.freeze({ state, loadSessions, exportDevices, openPassport })
}

export type Account = ReturnType<typeof createAccount>
