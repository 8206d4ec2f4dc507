import { nonBlank } from '../../../../src/core/tools/readers'
import type { Area } from '../../area'
import { Refusal } from '../../router'
import { area as tasks } from '../tasks/area'
import { createDrawJobRoutes } from './draw_jobs'

const TICKET_LASTS = 60

export const area: Area = ({ now, logins, use }) => ({
  routes: {
    ...createDrawJobRoutes(now, use(tasks).todos),

    /**
     * Issues a ticket that only the drawing application can redeem, as only it knows the verifier.
     */
    'POST /api/pixora/launch-ticket': ({ session, body }) => {
      const challenge = nonBlank(body.code_challenge)
      if (challenge === null) throw new Refusal(422, '缺少校验码')
      return { ticket: logins.issue(session.person, challenge), expires_in: TICKET_LASTS }
    },
  },
})
