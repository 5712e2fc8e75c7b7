import { ContinueListeningCubit } from './continue_listening_cubit.ts'

/** To be called once for each `Core`, when it has its transport. */
export const startContinueListening = (_core: object): ContinueListeningCubit => new ContinueListeningCubit()
