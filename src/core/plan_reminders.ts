/** What a plan reminder still allows, by its status. */
const CAN_SNOOZE = ['pending', 'sent']
const CAN_RESPOND = [...CAN_SNOOZE, 'escalated']

export const reminderCanSnooze = (status: string) => CAN_SNOOZE.includes(status)
export const reminderCanRespond = (status: string) => CAN_RESPOND.includes(status)
