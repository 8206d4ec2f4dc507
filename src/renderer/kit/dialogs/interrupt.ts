import { isLoginExpired } from '../../base/same_person'
import { isTyping } from '../interaction/typing_state'
import { isAsked } from './confirm'

/**
 * Whether something may come by itself now. It would take the next words of somebody who types, cover the
 * question that somebody stands before, and open unseen while they log in.
 */
export const mayInterrupt = () => !isTyping() && !isAsked() && !isLoginExpired()
