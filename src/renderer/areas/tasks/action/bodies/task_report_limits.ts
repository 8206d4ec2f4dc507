/** The maximum length of a report's note, in characters. */
export const REPORT_NOTE_MAX = 500
/** The maximum length of a report's evidence, in characters. */
export const REPORT_EVIDENCE_MAX = 1000
/** How many days ago the reported work may have been done. */
export const REPORT_BACK_DAYS = 30
