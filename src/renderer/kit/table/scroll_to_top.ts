/** Scrolls back to the top of a table or list, such as after its filter has changed. */
export function scrollToTop(table: Element | null | undefined) {
  const top = table?.closest('.td-scroller')?.getBoundingClientRect().top ?? 0
  if (table && table.getBoundingClientRect().top < top) table.scrollIntoView()
}
