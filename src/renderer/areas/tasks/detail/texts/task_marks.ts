/** Attributes for panels that show the chosen task and ignore the filters of the top bar. */
export const OF_TASK = Object.freeze({
  'data-scope': '',
  'data-fixed': 'company=随所选任务',
  'data-na': 'shop caliber period',
})
