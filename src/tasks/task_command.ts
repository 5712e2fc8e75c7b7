/** A running task asks for something by name, and whoever enqueued it answers with the same name. */
export interface TaskCommand {
  readonly command: string
  readonly data?: unknown
  readonly isRequest: boolean
}

export const commandTopic = (taskId: string): string => `task.${taskId}.command`
export const eventTopic = (taskId: string, event: string): string => `${taskId}.${event}`
