/** The connection between the sample drawing application and the stand-in for Electron. */

/** The environment variable with the path of the socket. */
export const SOCKET_VARIABLE = 'OA_DRAWING_DESK'

/** The stand-in's only message: whether a user is already logged in to the application. */
export interface ShimHello {
  readonly isLoggedIn: boolean
}

/** The application's reply: the page to show, or null to just bring its window to the front. */
export interface ShowRequest {
  readonly page: string | null
}
