/** Test data: questions of the weekly data check, as the service sends them. */

export const item = (more: object = {}) => ({
  id: 1,
  kind: 'promotion',
  title: '推广花费',
  instructions: '看推广后台的报表',
  company_id: 'SH03',
  company_name: '素岩',
  period: { from: '2026-02-23', to: '2026-03-01' },
  submitted: false,
  can_submit: true,
  ...more,
})

export const summaryItem = (more: object = {}) =>
  item({
    submitted: true,
    can_submit: false,
    values: { amount: '12.50' },
    system_values: { amount: 12.5 },
    matched: true,
    submitted_by: '顾明岩',
    ...more,
  })
