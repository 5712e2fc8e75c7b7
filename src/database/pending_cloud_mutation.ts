import { fromJsonText, type JsonObject, jsonObject, orNone } from '#common/json_records.ts'
import { utcNow } from '#common/utc_time.ts'
import { CloudMutationType } from '#src/records/edits/cloud_mutation_type.ts'
import { entity, fill, type Given, hashIndex, integer, optional, text } from './entity.ts'

/** An edit of a sound-processing preset that the maker's cloud hasn't heard of yet. */
export class PendingCloudMutation {
  id = 0
  profileId = ''
  /** When it was made, in UTC. */
  timestamp = ''
  mutationType!: CloudMutationType
  dspPresetId: string | undefined
  /** The whole preset in its JSON form; none for a removal. */
  dspPresetData: JsonObject | undefined
  equalizerPresetId: string | undefined
  equalizerPresetData: JsonObject | undefined

  constructor(fields?: Given<PendingCloudMutation, 'profileId' | 'mutationType'>) {
    if (fields) this.timestamp = utcNow()
    fill(this, fields)
  }

  /** Only the preset's place in the list was changed. What it does may have been set anew on another phone. */
  get isMove(): boolean {
    return this.dspPresetData?.['isMove'] === true
  }

  get dbMutationType(): string {
    return this.mutationType
  }
  set dbMutationType(name: string) {
    this.mutationType = CloudMutationType.parse(name)
  }

  get dbDSPPresetData(): string | undefined {
    return this.dspPresetData && JSON.stringify(this.dspPresetData)
  }
  set dbDSPPresetData(text: string | undefined) {
    this.dspPresetData = text === undefined ? undefined : fromJsonText(orNone(jsonObject), text)
  }

  get dbEqualizerPresetData(): string | undefined {
    return this.equalizerPresetData && JSON.stringify(this.equalizerPresetData)
  }
  set dbEqualizerPresetData(text: string | undefined) {
    this.equalizerPresetData = text === undefined ? undefined : fromJsonText(orNone(jsonObject), text)
  }
}

export const pendingCloudMutationEntity = entity(
  import.meta.url,
  PendingCloudMutation,
  46,
  '5113620776194646523',
  [
    integer('id', 1, '765758463209779563'),
    text('profileId', 2, '5268425604545110692', hashIndex(70, '2448211205814782032')),
    text('timestamp', 3, '3556917343416606621', hashIndex(71, '1982746689528434646')),
    text('dspPresetId', 4, '7491278325967134880', optional),
    text('dbMutationType', 5, '3718688857060790667'),
    text('dbDSPPresetData', 6, '1678671118757407690', optional),
    text('equalizerPresetId', 7, '4254938765183819979', optional),
    text('dbEqualizerPresetData', 8, '8760509650207863726', optional),
  ],
)
