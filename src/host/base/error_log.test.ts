import { expect, test } from 'vitest'
import { createErrorLog } from './error_log'

const TOKEN = 'eyJhbGciOiJIUzI1NiJ9.eyJzdWIiOiIxMjM0In0.c2lnbmF0dXJl0'

test('errors are logged once each, on one line with their location, up to a limit of 100', () => {
  const lines: string[] = []
  const log = createErrorLog((line) => lines.push(line))
  const fault = new TypeError('reading of undefined')
  for (let at = 0; at < 1000; at += 1) log(fault)
  expect(lines).toEqual([
    expect.stringMatching(/^没有处理的错误：TypeError: reading .+ at .+error_log/),
  ])
  expect(lines[0]).not.toContain('\n')

  for (let at = 0; at < 1000; at += 1) log(`fault ${at}`)
  expect(lines).toHaveLength(100)
})

test.each([
  `Failed to open https://sso.example/login?code=a1b2&state=c3`,
  `Unexpected token 'a', "{"code":"a1b2" is not valid JSON`,
  `Bearer ${TOKEN}`,
  `launch 0123456789abcdef0123456789abcdef`,
])('the logged error contains no secret: %s', (message) => {
  const lines: string[] = []
  createErrorLog((line) => lines.push(line))(new Error(message))
  expect(lines[0]).toMatch(/Error: \w+/)
  expect(lines[0]).not.toMatch(/a1b2|c3|eyJ|0123|abcdef/)
})

test("logging never throws, even if writing fails or the error can't be converted to text", () => {
  const log = createErrorLog(() => {
    throw new Error('disk full')
  })
  for (const fault of [new Error('x'), Object.create(null)]) expect(() => log(fault)).not.toThrow()
})
