/*
 * Publishes a release through the development route and checks it with the client's own manifest
 * verification, so that the signing and verifying sides can't drift apart.
 */
import { createHash } from 'node:crypto'
import { expect, test } from 'vitest'
import { verifyManifest } from '../../../src/host/updates/manifest'
import type { Reply } from '../router'
import { openService } from '../testing'

test('the client accepts a published update, and its installer', () => {
  const { ask } = openService()
  // Before a release is published, the manifest doesn't exist.
  expect(ask('GET /static/molvan/updates/update_manifest.json')).toBe(404)

  const settings = ask<Record<string, string>>('POST /dev/release', { version: '2.0.0' })
  const read = (file: string) =>
    Buffer.from(ask<Reply>(`GET /static/molvan/updates/${file}`).body as string)
  const manifest = verifyManifest(
    String(read('update_manifest.json')),
    settings.update_public_key ?? '',
  )
  if (!manifest.ok) throw new Error(manifest.reason)
  const { file, sha512, size } = manifest.payload.installer
  // The name comes from the verified payload, so the installer must be served under exactly the
  // signed name.
  const bytes = read(file)
  expect(bytes).toHaveLength(size)
  expect(createHash('sha512').update(bytes).digest('base64')).toBe(sha512)
  expect(String(read('latest.yml'))).toContain(sha512)
})
