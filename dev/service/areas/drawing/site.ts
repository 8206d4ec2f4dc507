import { createHash } from 'node:crypto'
import { setTimeout as wait } from 'node:timers/promises'
import type { OpenCall } from '../../calls'
import { companyName } from '../../data/companies'
import type { Logins } from '../../logins'
import { Refusal, Reply } from '../../router'
import type { Routes } from '../../router'
import { notePage } from '../login/login_page'

const VERSION = '2.1.0'
const PIECE = 256 * 1024
const PIECES = 96
/** Slow enough to see the download's progress. */
const PAUSE_MS = 15

/** The sample installer: a script that starts the sample application, padded to a real size. */
const PROGRAM = '#!/bin/sh\nexec "$OA_DRAWING_NODE" "$OA_DRAWING_PROGRAM" "$@"\n'

function* pieces() {
  const first = Buffer.alloc(PIECE)
  first.write(PROGRAM)
  yield first
  const rest = Buffer.alloc(PIECE)
  for (let piece = 1; piece < PIECES; piece += 1) yield rest
}

async function* slowly() {
  for (const piece of pieces()) {
    await wait(PAUSE_MS)
    yield piece
  }
}

function digest() {
  const hash = createHash('sha256')
  for (const piece of pieces()) hash.update(piece)
  return hash.digest('hex')
}

const LAB = 'Pixora 澜图工坊'
const HTML = { 'Content-Type': 'text/html; charset=utf-8', 'Cache-Control': 'no-store' }

/**
 * The site of the drawing application: its download, and its login with a ticket from the client.
 * The routes need no login to the OA service.
 */
export function createDrawingSite(logins: Logins): Routes<OpenCall> {
  let sha256: string | null = null
  const users: string[] = []

  return {
    'GET /api/passport/client-info': () => ({
      fileName: `Pixora-批量生图客户端-V${VERSION}.exe`,
      version: VERSION,
      size: PIECE * PIECES,
      sha256: (sha256 ??= digest()),
      downloadPath: '/api/batch/client',
    }),

    'GET /api/batch/client': () =>
      new Reply(200, slowly(), { 'Content-Length': String(PIECE * PIECES) }),

    'POST /api/passport/redeem': ({ body }) => {
      const session = logins.exchange(body.ticket, body.verifier, LAB)
      if (!session) throw new Refusal(400, '登录票据无效或已经用过')
      const { name, company } = session.person
      users.push(`${name} · ${companyName(company)}`)
      return { page: `/pixora/desk/${String(users.length)}` }
    },

    'GET /pixora/desk/:id': (_, id = '') =>
      new Reply(200, notePage(LAB, `已登录：${users[Number(id) - 1] ?? '没有人'}`), HTML),

    'GET /pixora/login': ({ query }) =>
      new Reply(200, notePage(LAB, query.get('message') || '请用邮箱验证码登录'), HTML),
  }
}
