import { expect, test } from 'vitest'
import { openService } from '../../testing'

test('an order is claimed, submitted and accepted by those who may', () => {
  const service = openService()
  const [operator, boss] = [service.as('operator'), service.as('admin')]
  const pool = operator<{ items: { id: number; actions: string[] }[] }>(
    'GET /api/plan/todo?scope=pool&ai_exec=true&limit=5',
  )
  const free = pool.items.find(({ actions }) => actions.includes('claim'))
  const todo = `/api/plan/todo/${String(free?.id)}`
  expect(operator(`POST ${todo}/submit`)).toBe(409)
  expect(operator(`POST ${todo}/claim`)).toMatchObject({ status: 'in_progress', owner_is_me: true })
  expect(operator(`POST ${todo}/submit`, { note: '办好了' })).toMatchObject({ status: 'check' })
  expect(operator(`POST ${todo}/accept`)).toBe(409)
  expect(boss(`POST ${todo}/accept`)).toMatchObject({ status: 'done' })
})
