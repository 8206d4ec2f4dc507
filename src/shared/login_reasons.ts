/** Why a login failed, as shown on the login page. */
export const LOGIN_REASONS = Object.freeze({
  offline: '系统暂时连不上，请检查网络后再点一次登录',
  retry: '请重新点一次登录',
  timeout: '等待超时，请重新点一次登录',
  noBrowser: '打不开系统浏览器',
  busy: '上一次登录还没结束，请在浏览器里完成，或先点「取消」',
  startFailed: '启动登录时出错，请再点一次登录',
  /** Not shown on the login page, as the person cancelled the login themselves. */
  cancelled: '已取消登录',
})

export type LoginFailure = keyof typeof LOGIN_REASONS
