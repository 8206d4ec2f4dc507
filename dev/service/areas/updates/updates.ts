/*
 * Plays the update server for client tests. Publishing builds an installer from repeated text,
 * signs a manifest that names its checksum and size, and stores both with a matching feed. The
 * file route serves whatever is stored, and withdrawing clears it. Publishing returns the
 * manifest's address and the public key, which a client needs to verify the signature.
 */
import { createHash, generateKeyPairSync, sign } from 'node:crypto'
import { isObj, obj, str } from '../../../../src/core/tools/readers'
import type { Rec } from '../../../../src/core/tools/readers'
import type { OpenCall } from '../../calls'
import { json, notFound, Reply } from '../../router'
import type { Routes } from '../../router'
import { stamp } from '../../time'

const FOLDER = '/static/molvan/updates'
const PACKAGE_SIZE = 300_000
const RAW_KEY_LENGTH = 32

/** The text that is signed: JSON without spaces, with sorted keys. */
const canonical = (value: unknown): string => {
  if (Array.isArray(value)) return `[${value.map(canonical).join(',')}]`
  if (!isObj(value)) return JSON.stringify(value)
  // Sorting makes the text independent of the order in which fields were added: `{b: 1, a: [2]}`
  // becomes `{"a":[2],"b":1}`. The client must build the same text, or the signature fails.
  const fields = Object.keys(value).sort()
  return `{${fields.map((key) => `${JSON.stringify(key)}:${canonical(value[key])}`).join(',')}}`
}

interface Release {
  readonly manifest: Rec
  readonly file: string
  readonly feed: string
  readonly content: Uint8Array
}

/** Client updates: a signed manifest, the installer, and the feed that describes the installer. */
export function createUpdates(now: () => number) {
  // Each service has its own key pair, so a public key from one doesn't verify releases of
  // another.
  const keys = generateKeyPairSync('ed25519')
  // The DER form of an Ed25519 public key ends with the 32 raw bytes; the algorithm's description
  // before them is cut off.
  const rawKey = keys.publicKey.export({ type: 'spki', format: 'der' }).subarray(-RAW_KEY_LENGTH)
  // Holds one release at a time. Publishing again replaces it, and the previous installer's name
  // then gives 404.
  let release: Release | null = null

  const open = (): Release => {
    if (!release) throw notFound()
    return release
  }

  const routes: Routes<OpenCall> = {
    [`GET ${FOLDER}/:file`]: (_, file = '') => {
      const { manifest, file: installer, feed, content } = open()
      if (file === 'update_manifest.json') return json(200, manifest)
      // Names such as `latest-mac.yml` match too and get the same feed.
      if (/^latest[\w-]*\.yml$/.test(file)) return new Reply(200, feed)
      if (file === installer) return new Reply(200, content)
      throw notFound()
    },
  }

  return Object.freeze({
    routes,

    /**
     * Offers a version. `payload` overrides fields of the manifest before signing. `content`
     * replaces the installer after signing, so that its checksum no longer matches.
     */
    publish(options: Rec, origin: string) {
      const version = str(options.version) ?? '9.9.9'
      const file = `lanhe-oa-${version}.exe`
      // Repeats the text until the size is reached. The version is part of it, so each version has
      // its own checksum.
      const installer = Buffer.alloc(PACKAGE_SIZE, `installer of ${version}\n`)
      const sha512 = createHash('sha512').update(installer).digest('base64')
      const payload = {
        schema: 1,
        version,
        released_at: stamp(now()),
        min_api_version: 1,
        max_api_version: 100,
        previous_version: null,
        notes: '修好了几个小问题。',
        rollout: { stage: 'all' },
        installer: { file, sha512, size: installer.length },
        ...obj(options.payload),
      }
      // Signs after the overrides are applied, so a changed payload still carries a valid
      // signature. The algorithm is null because Ed25519 does its own hashing.
      const signature = sign(null, Buffer.from(canonical(payload)), keys.privateKey)
      // The feed keeps the checksum and size of the original installer even when `content`
      // replaces the bytes.
      release = {
        manifest: { payload, signature: signature.toString('base64') },
        file,
        content: str(options.content) === null ? installer : Buffer.from(String(options.content)),
        feed: [
          `version: ${version}`,
          'files:',
          `  - url: ${file}`,
          `    sha512: ${sha512}`,
          `    size: ${String(installer.length)}`,
          `path: ${file}`,
          `sha512: ${sha512}`,
          `releaseDate: '${new Date(now()).toISOString()}'`,
          '',
        ].join('\n'),
      }
      return {
        update_manifest_url: `${origin}${FOLDER}/update_manifest.json`,
        update_public_key: rawKey.toString('base64'),
      }
    },

    withdraw: () => void (release = null),
  })
}

export type Updates = ReturnType<typeof createUpdates>
