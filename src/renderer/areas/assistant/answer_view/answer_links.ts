/** What a reference or a link inside an answer leads to, for whatever depth it stands in. */
import { inject, provide } from 'vue'
import type { InjectionKey } from 'vue'

export interface AnswerLinks {
  /** The source that is being looked at. */
  readonly chosen: () => string | null
  readonly showSource: (ref: string) => void
  readonly openLink?: ((url: string) => void) | undefined
}

const KEY: InjectionKey<AnswerLinks> = Symbol('answer links')
const NONE: AnswerLinks = { chosen: () => null, showSource: () => undefined }

export const provideAnswerLinks = (links: AnswerLinks) => provide(KEY, links)
export const useAnswerLinks = () => inject(KEY, NONE)
