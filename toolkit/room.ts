/** The room that a view has for its content, in pixels; an axis without a limit is absent. */
export type Room = { width?: number; height?: number }
