/*
 * Publishes a release through the service and checks the manifest as a client could: the installer
 * must have the stated size and hash, and the signature must fit the public key that publishing
 * returned. The expected text can hold an exact release time because the clock of `openService`
 * moves only through `later`.
 */
import { createHash, createPublicKey, verify } from 'node:crypto'
import { expect, test } from 'vitest'
import type { Reply } from './router'
import { openService } from './testing'

const SPKI = Buffer.from('302a300506032b6570032100', 'hex')

test('a published update is signed, and describes the installer that it hands out', () => {
  const { ask } = openService()
  expect(ask('GET /static/molvan/updates/update_manifest.json')).toBe(404)

  const settings = ask<Record<string, string>>('POST /dev/release', { version: '2.0.0' })
  // A refused request comes back as a bare status number, whose `body` is undefined, so it reads
  // as empty text.
  const read = (file: string) => ask<Reply>(`GET /static/molvan/updates/${file}`).body ?? ''
  const manifest = JSON.parse(String(read('update_manifest.json'))) as {
    payload: { installer: { file: string; sha512: string; size: number } }
    signature: string
  }
  const { installer } = manifest.payload
  const bytes = Buffer.from(read(installer.file))
  expect(bytes).toHaveLength(installer.size)
  expect(createHash('sha512').update(bytes).digest('base64')).toBe(installer.sha512)
  expect(read('latest.yml')).toContain(installer.sha512)

  // The text to sign, written out: keys in order, no blanks.
  const text = `{"installer":{"file":"${installer.file}","sha512":"${installer.sha512}","size":${String(installer.size)}},"max_api_version":100,"min_api_version":1,"notes":"修好了几个小问题。","previous_version":null,"released_at":"2026-03-02T09:30:00+08:00","rollout":{"stage":"all"},"schema":1,"version":"2.0.0"}`
  // The service returns the key without its DER header; `createPublicKey` accepts it only with the
  // prefix in front.
  const key = createPublicKey({
    key: Buffer.concat([SPKI, Buffer.from(settings.update_public_key ?? '', 'base64')]),
    format: 'der',
    type: 'spki',
  })
  expect(verify(null, Buffer.from(text), key, Buffer.from(manifest.signature, 'base64'))).toBe(true)
})
