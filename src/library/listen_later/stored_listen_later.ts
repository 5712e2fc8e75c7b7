import type { Box } from '#platform/object_store/box.ts'
import type { ListenLaterItem } from '#src/database/listen_later_item.ts'
import type { ObjectIdProfile } from './listen_later_json.ts'

type Items = Box<ListenLaterItem>

/** The server's listen-later lists, as stored on the phone. */
export const StoredListenLater = {
  get: ({ objectId, objectType, profileId }: ObjectIdProfile, items: Items): ListenLaterItem | undefined =>
    items.query({ objectId, objectType, profileId }).findFirst(),

  /** Takes over what the server now says of an entry; does nothing when it isn't there. */
  updateListenLaterItem(news: ListenLaterItem, items: Items): void {
    const stored = StoredListenLater.get(news, items)
    if (!stored) return
    stored.status = news.status
    stored.timestamp = news.timestamp
    items.put(stored)
  },
}
