/** The order uploads. They continue while the user works on other screens. */
import { watch } from 'vue'
import { nonBlank, isObj } from '../../../../core/tools/readers'
import { createTurn } from '../../../../core/tools/turn'
import { VIEW_READ_ONLY } from '../../../../core/view_as'
import { KEY_MISMATCH } from '../../../../shared/order_upload'
import type { OrderSendInput } from '../../../../shared/order_upload'
import type { ApiResult, OrderUploadKey } from '../../../../shared/records'
import { registerLeaveGuard } from '../../../base/leave_guards'
import { createLoad } from '../../../base/model_kit/load'
import { failed, readResponse } from '../../../base/model_kit/load_result'
import { api } from '../../../base/requests/api'
import type { Api } from '../../../base/requests/api'
import { textByStatus } from '../../../base/requests/status_text'
import { registerReset } from '../../../base/resets'
import { isReadOnly } from '../../../base/roles'
import { whenShown } from '../../../base/shown'
import { store } from '../../../base/store'
import { closeToast, toast, toasts } from '../../../base/toasts'
import type { ShowToast } from '../../../base/toasts'
import { confirm } from '../../../kit/dialogs/confirm'
import type { Question } from '../../../kit/dialogs/confirm'
import { orderAllowed } from '../../../routes/order_status'
import type { ChosenFile, OrderTerms } from './order_batch'
import { hasArrived, isUnderWay } from './order_file'
import { createOrderQueue } from './order_queue'
import type { OrderQueue } from './order_queue'
import { overviewOf } from './overview'
import { readKey, seal, sha256Hex } from './seal'
import { batchToast } from './upload_texts'
import { hintOf } from './workbook/orders'

const OVERVIEW = '/api/orderupload/overview'
const CHECK = '/api/orderupload/check'
/** The service checks at most this many digests per request. */
const CHECK_MOST = 200

const listFailureText = textByStatus({ 0: '网络不通，没能取到数据' }, '待办与历史暂时取不到')
const UNAVAILABLE = '订单上传暂时不可用，请稍后再试'

/**
 * The service's message for each file that it already has, by digest. Empty if the request failed or
 * its response is malformed.
 */
function knownOf({ ok, data }: ApiResult): readonly [digest: string, known: string][] {
  const exists = ok && isObj(data) && isObj(data.exists) ? Object.entries(data.exists) : []
  const isReadable = exists.every((entry) => typeof entry[1] === 'string')
  return isReadable ? (exists as [string, string][]) : []
}

export interface UploadStoreDeps {
  readonly api: Pick<Api, 'get' | 'post'>
  readonly sendFile: (file: OrderSendInput) => Promise<ApiResult>
  /** The service's public keys in this client's configuration. */
  readonly keys: () => readonly OrderUploadKey[]
  readonly allowed: () => boolean
  readonly readOnly: () => boolean
  readonly ask: (question: Question) => Promise<boolean>
  readonly toast: ShowToast
  /** Calls `show` once the window is visible. */
  readonly whenShown: (show: () => void) => void
  /** Closes the toast with this text if it is still shown. */
  readonly removeToast: (text: string) => void
  /** Resolves once somebody is logged in again. */
  readonly login: () => Promise<void>
}

export function createUploadStore({ api: service, toast: showToast, ...deps }: UploadStoreDeps) {
  /** Changes with the person: a request waiting for a login must not be sent for somebody else. */
  const turn = createTurn()
  const keyOf = (keyId: string) => deps.keys().find(({ key_id }) => key_id === keyId)

  const overview = createLoad({
    scope: deps.allowed,
    ask: async (allowed) =>
      allowed
        ? readResponse(await service.get(OVERVIEW), overviewOf, listFailureText)
        : failed('', 200),
  })

  /** Repeats a request whose login had expired, once the same person has logged in again. */
  async function retryAfterLogin(ask: () => Promise<ApiResult>): Promise<ApiResult> {
    const mine = turn.now()
    for (;;) {
      const response = await ask()
      if (response.status !== 401) return response
      await deps.login()
      if (!turn.isCurrent(mine)) return response
    }
  }

  /** Loads the upload settings anew for each batch, as those on the screen may be outdated. */
  async function terms(): Promise<OrderTerms | string> {
    const response = await retryAfterLogin(() => service.get(OVERVIEW))
    const { data, text } = readResponse(
      response,
      overviewOf,
      ({ error }) => nonBlank(error) ?? UNAVAILABLE,
    )
    if (data === null) return text
    const pinned = keyOf(data.keyId)
    if (!pinned) return KEY_MISMATCH
    const key = await readKey(pinned.public_key_spki_base64)
    return { maxMb: data.maxMb, shops: data.sellers, seal: (file) => seal(file, key) }
  }

  async function known(digests: readonly string[]) {
    const runs = Array.from({ length: Math.ceil(digests.length / CHECK_MOST) }, (_, at) =>
      digests.slice(at * CHECK_MOST, (at + 1) * CHECK_MOST),
    )
    const responses = await Promise.all(
      runs.map((sha256s) => retryAfterLogin(() => service.post(CHECK, { sha256s }))),
    )
    return new Map(responses.flatMap(knownOf))
  }

  const queue = createOrderQueue({
    terms,
    known,
    digest: sha256Hex,
    hint: hintOf,
    send: (file) => retryAfterLogin(() => deps.sendFile(file)),
  })

  /** The last toast about an upload. It is closed when the next upload or retry starts. */
  let lastToast = ''

  async function follow(batch: ReturnType<OrderQueue['add']>) {
    deps.removeToast(lastToast)
    const ended = await batch
    if (ended === null) return
    const message = batchToast(ended)
    // Waits until the window is visible, so that people in another program don't miss the toast.
    if (message) deps.whenShown(() => showToast((lastToast = message.text), message.kind))
    void overview.load()
  }

  /** Starts an upload, unless the user is viewing the client as somebody else (read-only). */
  const unlessReadOnly = async (send: () => ReturnType<OrderQueue['add']>) => {
    if (deps.readOnly()) showToast.error(VIEW_READ_ONLY)
    else await follow(send())
  }

  return Object.freeze({
    overview,
    files: queue.files,
    /** Whether the service expects a key that this client doesn't have. */
    isKeyMissing: () => overview.state.data !== null && !keyOf(overview.state.data.keyId),
    add: (files: readonly ChosenFile[]) => unlessReadOnly(() => queue.add(files)),
    retry: (keys: readonly number[]) => unlessReadOnly(() => queue.retry(keys)),

    isUnderWay: () => queue.underWay().length > 0,

    async mayLeave() {
      const unsent = queue.underWay().map(({ key }) => key)
      if (unsent.length === 0) return true
      /** Number of files still to upload. Includes files that fail while the question is open. */
      const left = () =>
        queue.files.value.filter(
          (file) => isUnderWay(file) || (unsent.includes(file.key) && !hasArrived(file)),
        ).length
      return deps.ask({
        get title() {
          return `还有 ${left()} 个订单文件没传完`
        },
        over: () => left() === 0,
        text: '现在离开，没传完的不会再传，回来要重新选择。',
        yes: '不传了',
        no: '继续上传',
        danger: true,
      })
    },

    /** Clears everything for the next person. */
    reset() {
      turn.next()
      queue.reset()
      overview.reset()
    },
  })
}
export type UploadStore = ReturnType<typeof createUploadStore>

const LOGOUT_NOTICE_MS = 1000

async function loggedIn() {
  // `store.auth.loggedIn` changes shortly after the request that was refused with a 401.
  await new Promise((goOn) => setTimeout(goOn, LOGOUT_NOTICE_MS))
  if (store.auth.loggedIn) return
  await new Promise((goOn) => watch(() => store.auth.loggedIn, goOn, { once: true }))
}

export const uploadStore = createUploadStore({
  api,
  sendFile: (file) => mv.orderUploadSend(file),
  keys: () => store.info?.orderUpload.keys ?? [],
  allowed: orderAllowed,
  readOnly: () => isReadOnly(store.auth.me),
  ask: confirm,
  toast,
  whenShown,
  login: loggedIn,
  removeToast: (text) =>
    toasts.value.filter((each) => each.text === text).forEach(({ id }) => closeToast(id)),
})
registerLeaveGuard(uploadStore.mayLeave, uploadStore.isUnderWay)
registerReset(uploadStore.reset)
