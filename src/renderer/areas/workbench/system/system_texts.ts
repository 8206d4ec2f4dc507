import { textByStatus } from '../../../base/requests/status_text'

const NO_RIGHT = '没有权限查看'

/** The messages for checks that failed to load. */
export const failureText = textByStatus(
  {
    0: '网络连接失败，请检查网络后重试',
    401: NO_RIGHT,
    403: NO_RIGHT,
    404: '暂时没有这项数据',
    unreadable: '数据服务暂时不可用：本次返回的信息不完整',
  },
  '数据服务暂时不可用，请稍后重试',
)
