/** The records that cross between the main process and its pages. */
import type { AiDeepLinkParams } from '../core/links'
import type { ViewAs } from '../core/view_as'

export { OBJECT_TYPES } from '../core/links'
export type { AiDeepLinkParams, ObjectType } from '../core/links'

export const METHODS = ['GET', 'POST', 'PUT', 'PATCH', 'DELETE'] as const
export type Method = (typeof METHODS)[number]

export interface ApiRequest {
  readonly method: Method
  /** Path of the service, without a query. */
  readonly path: string
  readonly params?: Readonly<Record<string, unknown>>
  readonly body?: unknown
  readonly as?: 'bytes' | 'json'
}

export interface ApiResult<Data = unknown> {
  readonly ok: boolean
  /** The service's status; 0 when it was never asked or never answered. */
  readonly status: number
  readonly data: Data | null
  readonly error: string | null
  /** It was sent, but no answer came: what was asked for may have been done. */
  readonly unanswered?: true
  /** An answer came, but broke off on the way or isn't what it should be. */
  readonly unreadable?: true
  /** Why a spoken reminder came without sound. */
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
  /** The service has ended the login; whoever was in may come back to what they were doing. */
  readonly expired?: true
  /** The browser has done its part of a login, but it isn't known yet whose it is. */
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
/** The page names that tray, links and reminders use; the main window turns them into its own routes. */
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

/** The answer to whoever asks while another look for updates goes on: it says nothing of the version. */
export const UPDATE_CHECK_RUNS = '正在检查更新'

/** A file in the person's downloads, under the name that was still free there. */
export type SavedFile =
  { readonly ok: true; readonly name: string } | { readonly ok: false; readonly reason: string }

/** A picture of the main window. */
export type Capture =
  | { readonly ok: false; readonly reason: string }
  | {
      readonly ok: true
      readonly dataUrl: string
      readonly width: number
      readonly height: number
    }
