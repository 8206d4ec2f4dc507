/** Texts about starting and installing the drawing application. */
import type { PixoraLaunch } from '../../../shared/drawing'

const LAB_NAME = 'Pixora 澜图工坊'
const LAB_CLIENT = `${LAB_NAME}客户端`
export const DOWNLOAD_BUTTON = `下载安装 ${LAB_CLIENT}`
const REINSTALL_BUTTON = '重新下载安装'

export const ENTRY_TEXT = Object.freeze({
  pressing: '正在打开…',
  loginFirst: '请先登录',
  connecting: '正在连接…',
  downloadingTitle: `正在下载 ${LAB_CLIENT}`,
  downloadingOk: '下载中…',
  downloadingNote: '下载完成后会自动校验文件，请稍候。',
  readyTitle: '安装包已就绪',
  readyOk: '运行',
  readyBody: (version: string) =>
    `安装包（版本 ${version}）已下载并校验通过。点「运行」后会放到本机固定位置，并免登录打开 ${LAB_CLIENT}。`,
  installingTitle: `正在打开 ${LAB_CLIENT}`,
  installingOk: '请稍候…',
  installingBody: `正在放置并打开 ${LAB_CLIENT}，请稍候。`,
  downloadFailedTitle: `${LAB_CLIENT}未就绪`,
  downloadFailedOk: '重试',
  downloadBusy: '下载任务正忙，请稍后重新打开再试',
  aside: '在后台继续',
  asideNote: '可以先去做别的，好了会告诉你。',
  readyAside: `${LAB_CLIENT}下载好了，再点一次「智能绘图」就能运行`,
  noticeAside: (title: string) => `${title}，再点一次「智能绘图」看怎么处理`,
  broken: '没有成功，请再试一次',
})

export interface LaunchNotice {
  readonly title: string
  readonly body: string
  readonly note: string | null
  readonly okText: string
  readonly action: 'download' | 'close'
}

const NOT_INSTALLED: LaunchNotice = Object.freeze({
  title: `请先安装 ${LAB_CLIENT}`,
  body: `${LAB_CLIENT}是单独的程序。点「${DOWNLOAD_BUTTON}」后由本客户端下载并校验，校验通过后点「运行」即可免登录打开。`,
  note: '首次运行如被安全软件拦截，请选择允许。',
  okText: DOWNLOAD_BUTTON,
  action: 'download',
})

const OLD_VERSION: LaunchNotice = Object.freeze({
  title: `${LAB_CLIENT}版本较旧`,
  body: `${LAB_CLIENT}版本较旧，本次需要在 ${LAB_CLIENT}里用邮箱验证码登录，升级后可免登录。`,
  note: null,
  okText: '知道了',
  action: 'close',
})

const NOT_FOUND: LaunchNotice = Object.freeze({
  title: `没有找到 ${LAB_CLIENT}`,
  body: `没有找到 ${LAB_CLIENT}（可能被卸载或移动了）。点「${DOWNLOAD_BUTTON}」后由本客户端下载并校验，校验通过后点「运行」即可打开。`,
  note: null,
  okText: DOWNLOAD_BUTTON,
  action: 'download',
})

const BLOCKED: LaunchNotice = Object.freeze({
  title: `${LAB_CLIENT}没能打开`,
  body: `${LAB_CLIENT}没能打开，可能被安全软件拦截，请在安全软件里选择允许后再点一次；仍不行可重新下载安装。`,
  note: null,
  okText: REINSTALL_BUTTON,
  action: 'download',
})

export interface LaunchView {
  readonly toast: string | null
  /** Shown if the application is missing, outdated or failed to open. */
  readonly notice: LaunchNotice | null
}

const withToast = (toast: string): LaunchView => ({ toast, notice: null })
const withNotice = (notice: LaunchNotice): LaunchView => ({ toast: null, notice })

/** The toast or notice for the result of starting the application. */
export function launchView(launch: PixoraLaunch): LaunchView {
  switch (launch.status) {
    case 'started':
      return withToast(`正在打开 ${LAB_CLIENT}`)
    case 'busy':
      return withToast(`正在打开 ${LAB_CLIENT}，请稍候`)
    case 'no_sso':
      return withToast(`本次未能免登录，请在 ${LAB_CLIENT}里登录`)
    case 'not_logged_in':
      return withToast(ENTRY_TEXT.loginFirst)
    case 'not_installed':
      return withNotice(NOT_INSTALLED)
    case 'old_version':
      return withNotice(OLD_VERSION)
    case 'failed':
      return withNotice(launch.reason === 'blocked' ? BLOCKED : NOT_FOUND)
  }
}
