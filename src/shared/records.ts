/** The records that are exchanged between the main process and its pages. */
import type { AiDeepLinkParams } from '../core/links'
import type { ViewAs } from '../core/view_as'

export { OBJECT_TYPES } from '../core/links'
export type { AiDeepLinkParams, ObjectType } from '../core/links'

export const METHODS = ['GET', 'POST', 'PUT', 'PATCH', 'DELETE'] as const
export type Method = (typeof METHODS)[number]

export interface ApiRequest {
  readonly method: Method
  /** A path of the service, without a query. */
  readonly path: string
  readonly params?: Readonly<Record<string, unknown>>
  readonly body?: unknown
  readonly as?: 'bytes' | 'json'
}

export interface ApiResult<Data = unknown> {
  readonly ok: boolean
  /** The HTTP status; 0 if there is none, such as after a timeout. */
  readonly status: number
  readonly data: Data | null
  readonly error: string | null
  /** The service didn't respond, but may have carried out the request. */
  readonly unanswered?: true
  /** The response was cut off or malformed. */
  readonly unreadable?: true
  /** The service's reason for sending no audio, such as `daily_limit`. */
  readonly noAudioReason: string | null
}

export interface RoleRecord {
  readonly role: string
}

export interface Me extends ViewAs {
  readonly person_no: string
  readonly name?: string
  readonly company_id?: string | null
  readonly company_name?: string | null
  readonly roles: readonly RoleRecord[]
  readonly read_only?: boolean
  readonly can_view_as?: boolean
}

export interface AuthState {
  readonly loggedIn: boolean
  readonly me: Me | null
  readonly loginBusy: boolean
  /** The login has expired. The person can log in again and continue where they were. */
  readonly expired?: true
  /** The browser has finished the login, but the person's record hasn't been loaded yet. */
  readonly arriving?: true
}

export interface LoginResult {
  readonly ok: boolean
  readonly reason: string | null
}

export interface OrderUploadKey {
  readonly key_id: string
  readonly public_key_spki_base64: string
}

export interface AppInfo {
  readonly version: string
  readonly osVersion: string
  readonly apiVersion: number
  readonly autoLaunch: boolean
  readonly baseUrl: string
  readonly linkHosts: readonly string[]
  readonly orderUpload: {
    readonly keys: readonly OrderUploadKey[]
    readonly problem: string | null
  }
  readonly aiV2Enabled: boolean
}

export const PAGE_KEYS = [
  'inbox',
  'plan',
  'ai',
  'settings',
  'order_upload',
  'home',
  'team',
  'tasks',
  'fenxi',
  'suggest',
  'external',
] as const
/**
 * Names of pages for the tray, links and reminders. The main window maps them to its own routes.
 */
export type PageKey = (typeof PAGE_KEYS)[number]

export interface NavPayload {
  readonly page: PageKey
  readonly focusId: number | null
  readonly conversationId: number | null
  readonly aiLink?: AiDeepLinkParams
}

export type LinkAction =
  | {
      readonly kind: 'page'
      readonly page: PageKey
      readonly focusId?: number
      readonly conversationId?: number | null
      readonly aiLink?: AiDeepLinkParams
    }
  | { readonly kind: 'browser'; readonly url: string }
  | { readonly kind: 'blocked'; readonly text: string }
  | { readonly kind: 'none' }

export interface UpdateReply {
  readonly status: 'disabled' | 'none' | 'blocked' | 'optional' | 'forced' | 'error' | 'rejected'
  readonly message: string
}

/**
 * The message if an update check is requested while another check is running. The reply then has
 * the status `none`, although there may be an update.
 */
export const UPDATE_CHECK_RUNS = '正在检查更新'

/**
 * The result of saving a file to the downloads folder. `name` is the file's actual name, as the
 * requested one may be taken, too long or invalid.
 */
export type SavedFile =
  { readonly ok: true; readonly name: string } | { readonly ok: false; readonly reason: string }

/** A screenshot of the main window. */
export type Capture =
  | { readonly ok: false; readonly reason: string }
  | {
      readonly ok: true
      readonly dataUrl: string
      readonly width: number
      readonly height: number
    }
