/*
 * Exercises the decisions for manual reading and for voice samples without a network. Scripted
 * service responses pass through the real response handling, and the resulting play or beep
 * decision is compared as a whole. The sample test also reads real files, so a temporary folder is
 * created before each test and deleted after it.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import type { ApiResult } from '../../shared/records'
import { responseOf } from '../../shared/testing'
import { voiceManual } from './voice_decision'
import { sampleFiles, sampleVoice } from './voice_samples'

/**
 * Any non-empty `Uint8Array` counts as sound, because `readAudio` checks only the type and the
 * length.
 */
const SOUND = new Uint8Array([73, 68, 51])

const respondWith = (response: ApiResult) => () => Promise.resolve(response)
const beep = (reason: string) => ({ action: 'beep', reason })
const play = (bytes: Uint8Array) => ({ action: 'play', bytes })

// `voice_disabled` has a text for automatic reminders but none for manual reading, so it gets the
// general one. `constructor` must get it too, which would fail if the lookup found inherited
// properties.
test.each<[string, ApiResult, object]>([
  ['plays its audio', responseOf(200, { data: SOUND }), play(SOUND)],
  [
    'beeps if the daily limit is reached',
    responseOf(204, { noAudioReason: 'daily_limit' }),
    beep('今天的语音次数已用完'),
  ],
  [
    'beeps with a general message if the reason has no text',
    responseOf(204, { noAudioReason: 'voice_disabled' }),
    beep('暂时没有语音'),
  ],
  [
    'beeps for a reason named like a built-in property',
    responseOf(204, { noAudioReason: 'constructor' }),
    beep('暂时没有语音'),
  ],
  [
    'beeps if the message is missing',
    responseOf(404, { error: 'Not Found' }),
    beep('消息不存在或已无权查看'),
  ],
  [
    'beeps if the network fails',
    responseOf(0, { error: '网络连接失败，请稍后重试' }),
    beep('网络连接失败，请稍后重试'),
  ],
  ['beeps if the service fails', responseOf(500), beep('语音获取失败')],
  ['beeps if the audio is empty', responseOf(200, { data: '' }), beep('语音内容为空')],
])('reading a message aloud %s', async (_, response, decision) => {
  expect(await voiceManual(respondWith(response), 12)).toEqual(decision)
})

test('reading a message aloud without a valid id beeps, and requests no audio', async () => {
  // `voiceManual` doesn't catch a rejected request, so sending one would fail this test.
  expect(await voiceManual(() => Promise.reject(new Error('unexpected request')), null)).toEqual(
    beep('消息编号不对'),
  )
})

let folder: string
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'samples-'))
})
afterEach(() => {
  rmSync(folder, { recursive: true })
})

test("a voice sample missing from the client's files comes from the service, and a failure is explained", async () => {
  writeFileSync(join(folder, 'warm.mp3'), 'local')
  // An empty local file must count as absent, so `empty` is answered by the service below.
  writeFileSync(join(folder, 'empty.mp3'), '')
  const sample = (voice: unknown, response: ApiResult) =>
    sampleVoice({ readLocal: sampleFiles(folder), request: respondWith(response) })(voice)
  const found = responseOf(200, { data: SOUND })

  expect(await sample('warm', responseOf(500))).toEqual(play(new TextEncoder().encode('local')))
  expect(await sample('empty', found)).toEqual(play(SOUND))
  expect(await sample('cold', found)).toEqual(play(SOUND))
  // The service would answer with sound here, so only the check of the name can cause the beep.
  for (const bad of ['../warm', 'warm.', '', 'x'.repeat(81), 5]) {
    expect(await sample(bad, found)).toEqual(beep('音色名不合法'))
  }
  const texts = { 401: '请先登录', 503: '样音暂时生成不了，请稍后再试' }
  // Only 401 and 503 have a text of their own; 0, 204, 404 and 500 share the fallback.
  for (const status of [0, 204, 401, 404, 500, 503]) {
    expect(await sample('cold', responseOf(status))).toEqual(
      beep((texts as Record<number, string>)[status] ?? '这个音色暂时没有样音'),
    )
  }
})
