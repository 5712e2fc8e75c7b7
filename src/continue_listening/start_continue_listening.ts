import { StateHolder } from '#common/state_holder.ts'

/** Offers to go on with what plays in another place. There is no offer yet. */
export class ContinueListeningCubit extends StateHolder<undefined> {
  constructor() {
    super(undefined)
  }
}

/** To be called once for each `Core`, when it has its transport. */
export const startContinueListening = (_core: object): ContinueListeningCubit => new ContinueListeningCubit()
