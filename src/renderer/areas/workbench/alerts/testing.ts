/** Test data: a reminder as the service sends it. */
export const alert = (id: unknown, more: object = {}) => ({
  id,
  title: '库存预警',
  detail: '',
  status: 'open',
  status_label: '待处理',
  source: 'biz',
  company_id: 'SH03',
  company_name: '素岩',
  created_at: '2026-03-01',
  updated_at: '2026-03-02T08:30:00+08:00',
  actions: [],
  ...more,
})
