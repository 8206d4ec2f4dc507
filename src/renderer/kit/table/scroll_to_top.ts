/** Scrolls back to the head of a table, for rows that are others than before. */
export function scrollToTop(table: Element | null | undefined) {
  const top = table?.closest('.td-scroller')?.getBoundingClientRect().top ?? 0
  if (table && table.getBoundingClientRect().top < top) table.scrollIntoView()
}
