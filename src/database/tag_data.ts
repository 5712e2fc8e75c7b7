/*
 * Keeps one tag as an object and describes how the store holds it. `items` and `expansion` are
 * structured values, so the entity lists the text accessors `dbItems` and `dbExpansion` in their
 * place. Reading an accessor serialises the current field, and assigning one parses the text
 * through its zod schema and replaces the field. The other columns are plain fields of the class.
 */
import * as z from 'zod'
import { fromJsonText, toJsonText } from '#common/json_records.ts'
import { TagItem } from '#src/records/collection_items.ts'
import { TagExpansion } from '#src/records/tag_expansion.ts'
import {
  entity,
  fill,
  type Given,
  integer,
  naturalKey,
  optional,
  queried,
  text,
  texts,
  valueIndex,
} from './entity.ts'

const items = z.array(TagItem)

/** A tag as the server last described it. */
export class TagData {
  id = 0
  tagId = ''
  /** None: the tag is shared by all profiles. */
  profileId: string | undefined
  name = ''
  imageUris: string[] = []
  /** As the server counts them. */
  itemCount = 0
  items: TagItem[] = []
  modificationTime: string | undefined
  creationTime: string | undefined
  expansion: TagExpansion | undefined

  constructor(fields?: Given<TagData, 'tagId' | 'name'>) {
    fill(this, fields)
  }

  get dbItems(): string {
    return toJsonText(items, this.items)
  }
  set dbItems(text: string) {
    this.items = fromJsonText(items, text)
  }

  get dbExpansion(): string {
    return this.expansion ? toJsonText(TagExpansion, this.expansion) : ''
  }
  /**
   * The column isn't optional, so an empty text stands for no expansion. It is tested before
   * parsing because an empty text is not valid JSON.
   */
  set dbExpansion(text: string) {
    this.expansion = text === '' ? undefined : fromJsonText(TagExpansion, text)
  }
}

export const tagEntity = entity(import.meta.url, TagData, 23, '1140902748146533835', [
  integer('id', 1, '4576576103062146240'),
  text('tagId', 2, '6802341723138116194', naturalKey(34, '1200914223760234984')),
  text('profileId', 3, '1236874963377530569', optional, queried),
  text('name', 4, '1401717409448995706', valueIndex(35, '3752020121620297709')),
  integer('itemCount', 6, '8655370478565082626'),
  text('modificationTime', 7, '5831676234151996244', optional, queried),
  text('dbItems', 8, '8123423037584389078'),
  texts('imageUris', 9, '7203550213861568513'),
  text('creationTime', 10, '511001955041001803', optional, queried),
  text('dbExpansion', 11, '5086106527228381620'),
])
