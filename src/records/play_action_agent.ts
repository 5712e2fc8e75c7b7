/** Who put a track into the queue. The stored queue keeps the position. */
export const playActionAgents = ['user', 'radio', 'voiceAssistant'] as const
export type PlayActionAgent = (typeof playActionAgents)[number]

/** As the play history and analytics call it. */
export const playedHow = { user: 'manual', radio: 'radio', voiceAssistant: 'voice_assistant' } as const
