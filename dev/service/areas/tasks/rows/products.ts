/**
 * Products that are chosen for follow-up become rows of the company's follow-up task, each assigned
 * to a shop.
 */
import { JST_OPS_CATEGORY } from '../../../../../src/renderer/areas/tasks/shared/product_follow'
import { companyOf } from '../../../data/companies'
import { newRow } from '../samples/blank'
import type { Todo, TodoRow } from '../todo'
import { settleRows } from './row_changes'

/**
 * Call this once the rows have their answers, since it reads the decision from them. It changes
 * the follow-up task in place.
 */
export function addFollowedProducts(
  todos: readonly Todo[],
  { company }: Todo,
  rows: readonly TodoRow[],
) {
  const follow = todos.find(
    (todo) => todo.company === company && todo.category === JST_OPS_CATEGORY,
  )
  const followed = rows.filter(({ answer }) => answer.decision_code === 'follow')
  if (!follow || followed.length === 0) return
  for (const { key, columns, answer } of followed) {
    // A shop code that the company doesn't have leaves the new row without a shop.
    const shop = companyOf(company)?.shops.find(({ code }) => code === answer.assigned_shop_code)
    // New rows take over the rule and action of the task's first row, or empty text if it has
    // none.
    const { rule = '', action = '' } = follow.rows[0] ?? {}
    follow.rows.push(newRow({ key: `${key}-follow`, columns, rule, action, shop: shop ?? null }))
  }
  // Comes after the new rows are added, so that they count towards the task's state.
  settleRows(follow)
}
