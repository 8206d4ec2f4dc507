import { createServer } from 'node:http'
import type { IncomingMessage, ServerResponse } from 'node:http'
import { setTimeout as wait } from 'node:timers/promises'
import { obj } from '../../src/core/tools/readers'
import type { Rec } from '../../src/core/tools/readers'
import { cutOff } from './faults'
import { json, Refusal, Reply } from './router'
import type { Service } from './service'

const BODY_MAX = 64 * 1024 * 1024

async function bytesOf(request: IncomingMessage) {
  const chunks: Buffer[] = []
  let size = 0
  for await (const chunk of request as AsyncIterable<Buffer>) {
    size += chunk.length
    if (size > BODY_MAX) throw new Refusal(413, '内容太大')
    chunks.push(chunk)
  }
  return Buffer.concat(chunks)
}

/** The fields of an upload. Files are returned as bytes. */
async function fieldsOf(bytes: Uint8Array<ArrayBuffer>, type: string) {
  const form = await new Response(bytes, { headers: { 'Content-Type': type } }).formData()
  const fields = [...form].map(async ([name, value]) => [
    name,
    typeof value === 'string' ? value : new Uint8Array(await value.arrayBuffer()),
  ])
  return Object.fromEntries(await Promise.all(fields)) as Rec
}

/** The fields of a JSON body or of a form; empty for other types. */
async function bodyOf(request: IncomingMessage) {
  const type = request.headers['content-type'] ?? ''
  const bytes = await bytesOf(request)
  if (type.includes('application/x-www-form-urlencoded'))
    return Object.fromEntries(new URLSearchParams(bytes.toString()))
  if (type.includes('multipart/form-data')) return fieldsOf(bytes, type)
  if (bytes.length === 0 || !type.includes('application/json')) return {}
  try {
    return obj(JSON.parse(bytes.toString())) ?? {}
  } catch {
    throw new Refusal(400, '提交的不是 JSON')
  }
}

const header = (request: IncomingMessage, name: string) => {
  const value = request.headers[name]
  return typeof value === 'string' ? value : ''
}

function replyOf(response: unknown) {
  if (response instanceof Reply) return response
  return response === undefined ? new Reply(204) : json(200, response)
}

async function answerOf(
  service: Service,
  request: IncomingMessage,
  url: URL,
  body: ReturnType<typeof bodyOf>,
) {
  try {
    const response = await service.answer({
      method: request.method ?? 'GET',
      path: url.pathname,
      query: url.searchParams,
      body: await body,
      origin: url.origin,
      token: /^Bearer (\S+)$/.exec(header(request, 'authorization'))?.[1] ?? '',
      client: header(request, 'x-client-version'),
      header: (name) => header(request, name.toLowerCase()),
    })
    return replyOf(response)
  } catch (error) {
    if (error instanceof Refusal) return json(error.status, { detail: error.message })
    console.error('[service]', error)
    return json(500, { detail: '服务出错了，请稍后再试' })
  }
}

async function respond(service: Service, request: IncomingMessage, response: ServerResponse) {
  const url = new URL(request.url ?? '/', `http://${request.headers.host ?? '127.0.0.1'}`)
  const fault = service.faultFor(request.method ?? 'GET', url.pathname)
  // Reads the request before any delay. A delayed request is then carried out even if the client
  // disconnects meanwhile, as in the real service.
  const sent = bodyOf(request)
  sent.catch(() => undefined)
  if (fault?.slow) await wait(fault.slow)
  if (fault?.held) await service.faultsCleared()
  if (fault?.silent) return
  const reply = fault?.reply ?? (await answerOf(service, request, url, sent))
  if (fault?.cut) return cutOff(response, reply)
  response.writeHead(reply.status, reply.headers)
  const { body } = reply
  if (body === null || typeof body === 'string' || body instanceof Uint8Array)
    return void response.end(body ?? undefined)
  for await (const piece of body) {
    if (response.destroyed) return
    response.write(piece)
  }
  response.end()
}

export function serve(service: Service) {
  return createServer((request, response) => {
    respond(service, request, response).catch((error: unknown) => {
      console.error('[service]', error)
      response.destroy()
    })
  })
}
