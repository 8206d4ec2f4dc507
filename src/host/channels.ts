import type { Answers } from '../shared/channels'
import { refused, requestWithViewRefresh } from './service/api_client'
import type { Session } from './service/session'
import type { LinkOpener } from './service/open_link'
import type { Windows } from './windows/windows'

export interface AnswerDeps {
  readonly session: Session
  readonly windows: Windows
  readonly openLink: LinkOpener
}

/** The answer to each request of a page; `shared/channels.ts` says who may send it. */
export function createAnswers({ session, windows, openLink }: AnswerDeps): Answers {
  return {
    api: (request) =>
      request ? requestWithViewRefresh(request, session) : refused(0, '请求格式不对'),
    authState: () => session.state(),
    async login() {
      const result = await session.login()
      if (result.ok) windows.raiseMainWindow()
      return result
    },
    cancelLogin: () => session.cancelLogin(),
    logout: () => session.logout(),
    openLink,
    aiPopout: (conversation) => conversation !== null && windows.showAiWindow(conversation),
  }
}
