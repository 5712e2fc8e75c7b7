import { freemem } from 'node:os'
import { type Observable, Subject } from 'rxjs'
import { Answer } from '../answer.ts'
import { phoneHome } from '../phone_home.ts'
import { lastingId } from './lasting_id.ts'

export interface DeviceInformation {
  brand: string
  model: string
  /** The release of the operating system, such as "14". */
  osRelease: string
  sdkLevel: number
}

export interface PackageInformation {
  packageName: string
  version: string
  buildNumber: string
}

export interface Device {
  /** The same text in every run, or none when the phone gives none. */
  id(): Promise<string | undefined>
  information(): Promise<DeviceInformation>
  packageInformation(): Promise<PackageInformation>
  /** Whether the phone maker's play services are there. */
  hasPlayServices(): Promise<boolean>
  /** In bytes. */
  freeMemory(): Promise<number>
  /** The phone runs low on memory and asks to give some back. */
  readonly memoryPressure: Observable<void>
}

export class DeviceStandIn implements Device {
  readonly idAnswer = new Answer<[], string | undefined>('device.id', () => lastingId(phoneHome()))
  readonly informationAnswer = new Answer<[], DeviceInformation>('device.information', () => ({
    brand: 'Tarnhaus',
    model: 'Lumo Phone',
    osRelease: '14',
    sdkLevel: 34,
  }))
  readonly packageInformationAnswer = new Answer<[], PackageInformation>('device.packageInformation', () => ({
    packageName: 'com.tarnhaus.lumo',
    version: '0.1.0',
    buildNumber: '1',
  }))
  readonly playServicesAnswer = new Answer<[], boolean>('device.playServices', () => true)
  readonly freeMemoryAnswer = new Answer<[], number>('device.freeMemory', () => freemem())
  readonly id = this.idAnswer.ask
  readonly information = this.informationAnswer.ask
  readonly packageInformation = this.packageInformationAnswer.ask
  readonly hasPlayServices = this.playServicesAnswer.ask
  readonly freeMemory = this.freeMemoryAnswer.ask
  readonly memoryPressure = new Subject<void>()
}
