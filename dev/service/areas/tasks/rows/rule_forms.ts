/** The forms that people fill in when they handle a row, by the row's rule. */
export const RULE_FORMS = {
  goods_stale: {
    title: '滞销处理结果',
    fields: [
      {
        key: 'decision',
        label: '怎么处理',
        type: 'single',
        options: [
          { value: 'clear', label: '清仓' },
          { value: 'transfer', label: '调拨' },
          { value: 'keep', label: '保留' },
        ],
        max_len: null,
        required: true,
        required_when: null,
      },
      {
        key: 'until',
        label: '哪天前处理完',
        type: 'date',
        options: [],
        max_len: null,
        required: false,
        required_when: { key: 'decision', value: 'clear' },
      },
      {
        key: 'told',
        label: '已通知仓库',
        type: 'bool',
        options: [],
        max_len: null,
        required: false,
        required_when: null,
      },
      {
        key: 'note',
        label: '说明',
        type: 'text',
        options: [],
        max_len: 200,
        required: false,
        required_when: null,
      },
    ],
  },
}
