/*
 * Tests the token store's rules with an in-memory file, a fixed clock and an encryption that
 * leaves the text unchanged, so the file's content can be written as plain JSON.
 */
import { expect, test, vi } from 'vitest'
import { createTokenStore } from './token_store'

const NOW = Date.parse('2026-03-01T08:00:00+08:00')
const token = { access_token: 'secret', expires_at: '2026-03-01T09:00:00+08:00' }

function storeWith(content: string | null, available = true, keystore = 'gnome_libsecret') {
  const remove = vi.fn(() => Promise.resolve())
  const store = createTokenStore(
    {
      available: () => Promise.resolve(available),
      keystore: () => keystore,
      encrypt: (text) => Promise.resolve(Buffer.from(text)),
      decrypt: (bytes) => Promise.resolve(Buffer.from(bytes).toString()),
    },
    {
      read: () => Promise.resolve(content === null ? null : Buffer.from(content)),
      write: () => Promise.resolve(),
      remove,
    },
    { now: () => NOW },
  )
  return { store, remove }
}

test('a valid stored login is loaded, and an invalid or expired one is deleted', async () => {
  // The extra field must not survive loading.
  const good = storeWith(JSON.stringify({ ...token, more: 1 }))
  expect(await good.store.load()).toEqual(token)
  expect(good.remove).not.toHaveBeenCalled()

  // The last entry expires exactly at `NOW`; a token is valid only if it expires later.
  const bad = [
    'rubbish',
    'null',
    JSON.stringify({ ...token, access_token: '' }),
    JSON.stringify({ ...token, expires_at: 'soon' }),
    JSON.stringify({ ...token, expires_at: '2026-03-01T08:00:00+08:00' }),
  ]
  for (const content of bad) {
    const { store, remove } = storeWith(content)
    expect(await store.load()).toBeNull()
    expect(remove).toHaveBeenCalledOnce()
    // Even if the file can't be deleted, `load` must return null instead of rejecting.
    remove.mockRejectedValue(new Error('EBUSY'))
    expect(await store.load()).toBeNull()
  }
})

test.each([
  ['no encryption', false, 'gnome_libsecret'],
  ['an insecure keystore', true, 'basic_text'],
  ['an unknown keystore', true, 'unknown'],
])('with %s no login is saved, loaded or deleted', async (_, available, keystore) => {
  // The stored token is valid, so only the missing protection can make `load` return null. The
  // file is kept, as it may be readable once protection is back.
  const { store, remove } = storeWith(JSON.stringify(token), available, keystore)
  expect(await store.load()).toBeNull()
  expect(remove).not.toHaveBeenCalled()
  await expect(store.save(token)).rejects.toThrow('系统加密不可用，登录信息不保存（不存明文）')
})
