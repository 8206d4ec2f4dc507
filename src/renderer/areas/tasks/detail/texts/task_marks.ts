/** What the switches of the top bar mean to each part of the page: all of it goes with the task. */
export const OF_TASK = Object.freeze({
  'data-scope': '',
  'data-fixed': 'company=随所选任务',
  'data-na': 'shop caliber period',
})
