import { randomBytes, webcrypto } from 'node:crypto'
import { hexOf } from '../../shared/order_upload'
import type { ApiResult } from '../../shared/records'
import type { OrderUploadConfig } from '../config/order_upload_config'
import { refused } from './api_client'
import type { UploadRequest } from './api_client'
import { orderForm, readSendInput } from './order_form'

const UPLOAD_PATH = '/api/orderupload/upload'
const UPLOAD_TIMEOUT_MS = 150_000

export interface OrderSenderDeps {
  readonly config: OrderUploadConfig
  readonly upload: (request: UploadRequest) => Promise<ApiResult>
  readonly warn: (text: string) => void
}

/** Uploads order files that a page has encrypted, one at a time. */
export function createOrderSender({ config, upload, warn }: OrderSenderDeps) {
  const keyIds = config.keys.map(({ key_id }) => key_id)
  let busy = false
  if (config.problem !== null) warn(`客户端订单上传配置不可用，内页关闭：${config.problem}`)

  /** Checks and uploads one file. An invalid file is refused, with the reason. */
  return async (raw: unknown): Promise<ApiResult> => {
    if (config.problem !== null) return refused(0, '订单上传暂未开放，请联系管理员')
    if (busy) return refused(0, '上一个文件还在上传，请等它结束')
    const input = readSendInput(raw, keyIds)
    if (typeof input === 'string') return refused(0, input)
    busy = true
    try {
      // Hashes on another thread: a busy main process blocks the input of all windows.
      const digest = await webcrypto.subtle.digest('SHA-256', input.cipher)
      return await upload({
        ...orderForm(input, `LhOrder${randomBytes(16).toString('hex')}`),
        path: UPLOAD_PATH,
        headers: { 'X-Cipher-Sha256': hexOf(new Uint8Array(digest)) },
        timeoutMs: UPLOAD_TIMEOUT_MS,
      })
    } finally {
      busy = false
    }
  }
}
