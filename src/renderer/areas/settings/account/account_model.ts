/*
 * Loads the login devices of the user, exports them as a CSV file and opens the passport site in
 * the browser. A response runs through `parseSessions` and `deviceRows` into the state of
 * `devices`. The export reads that same state, so it writes what was last loaded and sends no
 * request of its own.
 */
import { shanghaiDate } from '../../../../core/tools/days'
import type { Bridge } from '../../../../shared/channels'
import { createLoad } from '../../../base/model_kit/load'
import { readResponse } from '../../../base/model_kit/load_result'
import type { ScreenDeps } from '../../../base/model_kit/screen_deps'
import type { Api } from '../../../base/requests/api'
import { appFailureText, withMalformedText } from '../../../base/requests/status_text'
import { deviceRows, deviceSheet, parseSessions } from './login_devices'

const failureText = withMalformedText(appFailureText, '登录设备暂时取不到，请刷新重试')

export const NO_PASSPORT = '通行证设置地址还没登记，暂时打不开'

export interface AccountDeps extends Pick<ScreenDeps, 'saveCsv' | 'toast' | 'now'> {
  readonly api: Pick<Api, 'get'>
  readonly openLink: Bridge['openLink']
  /** The site where people change their password; null if none is configured. */
  readonly passportUrl: () => string | null
}

/** The user's login devices, and the link to the passport site. */
export function createAccount({ api, openLink, passportUrl, saveCsv, toast, now }: AccountDeps) {
  // Passes on the null of `parseSessions` for a malformed response. The states of the rows are
  // worked out with the clock at loading, so a session that expires later keeps its old state
  // until the next load.
  function devicesOf(data: unknown) {
    const list = parseSessions(data)
    return list && { rows: deviceRows(list.sessions, now()), note: list.note }
  }
  const devices = createLoad({
    ask: async () => readResponse(await api.get('/api/auth/sessions'), devicesOf, failureText),
  })

  function exportDevices() {
    // Data that is not loaded and an empty list end in the same error, so no file with just a
    // header is written.
    const rows = devices.state.data?.rows ?? []
    if (rows.length === 0) {
      toast.error('还没有可导出的登录设备')
      return
    }
    void saveCsv(`登录设备_${shanghaiDate(0, now())}.csv`, deviceSheet(rows), {
      done: '已导出登录设备',
    })
  }

  async function openPassport() {
    const url = passportUrl()
    if (url === null) {
      toast.warning(NO_PASSPORT)
      return
    }
    // A rejected call becomes null and so gets the same toast as an answer of another kind than
    // 'browser'.
    const action = await openLink(url).catch(() => null)
    if (action?.kind !== 'browser') toast.error('通行证设置暂时打不开，请稍后再试')
  }

  return Object.freeze({ devices, exportDevices, openPassport })
}

export type Account = ReturnType<typeof createAccount>
