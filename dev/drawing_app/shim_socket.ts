/** How the sample program and the stand-in of the desktop shell find each other. */

/** Their meeting place, in the program's environment. */
export const SOCKET_VARIABLE = 'OA_DRAWING_DESK'

/** What the stand-in says first: whether somebody is logged in there already. */
export interface ShimHello {
  readonly isLoggedIn: boolean
}

/** The program's one wish: a page of its site to show, or just to come to the front. */
export interface ShowRequest {
  readonly page: string | null
}
