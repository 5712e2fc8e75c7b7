type Modules = Readonly<Record<string, () => Promise<unknown>>>

let own: Modules = {}

/** For a thread that runs from one file and has its modules there. From their sources it would load them once more. */
export function setOwnModules(byAddress: Modules): void {
  own = byAddress
}

export const loadModule = (address: string): Promise<unknown> => own[address]?.() ?? import(address)
