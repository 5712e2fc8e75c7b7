/*
 * Gives the link probe one named logger that its modules share.
 */
import { Logger } from '#src/logging/logger.ts'

export const probeLogger = Logger.named('Connectivity.tarnLumoLinkProbe')
