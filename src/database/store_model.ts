/*
 * Gathers the entity descriptions of the neighbouring record modules into one model, beside the
 * highest entity and index ids given out. The model is built on the first call of `getStoreModel`
 * and then handed out again to later callers in the same thread. `StoreIsolate` imports this
 * module only while it starts, and passes the model to `Store.attach`.
 */
import type { StoreModel } from '#platform/object_store/model.ts'
import { backgroundImageCachingEntity } from './background_image_caching_record.ts'
import { bugReportEntity } from './bug_report_entity.ts'
import { cachedMultipartPageEntity } from './cached_multipart_page.ts'
import { coreObjectStateEntity } from './core_object_state.ts'
import { deviceSettingsEntity } from './device_settings.ts'
import { downloadableEntity } from './downloadable_entity.ts'
import { dspPresetEntity } from './dsp_preset.ts'
import { equalizerPresetEntity } from './equalizer_preset.ts'
import { listenLaterEntity } from './listen_later_item.ts'
import { locationEntity } from './location_data.ts'
import { longPagePartEntity } from './long_page_part.ts'
import { albumRatingEntity, bannedItemEntity, favoriteEntity, libraryItemEntity } from './marks.ts'
import { messageEntity } from './message.ts'
import { pageCacheRebuildGenerationEntity } from './page_cache_rebuild_generation.ts'
import { pendingCloudMutationEntity } from './pending_cloud_mutation.ts'
import { pendingMessageActionEntity } from './pending_message_action.ts'
import { pendingMutationEntity } from './pending_mutation.ts'
import { playlistEntity } from './playlist_data.ts'
import { playlistFolderEntity } from './playlist_folder_data.ts'
import { profileEntity } from './profile.ts'
import { recentEntity } from './recent_data.ts'
import { tagEntity } from './tag_data.ts'
import { cloudSyncTokenEntity, lastToldEditEntity, tokenEntity } from './tokens.ts'
import { trackDownloadEntity } from './track_download_entity.ts'

/**
 * A function, since the imported entities are read when it runs and not while modules load: in an
 * import cycle, one of them could still be uninitialised then, and reading it would throw. An
 * entity with id 61 needs `lastEntity.id` raised to 61 at least.
 */
const makeStoreModel = (): StoreModel => ({
  // The highest ids ever given out, whether or not what had them is still there.
  lastEntity: { id: 60, uid: '7611467630262165662' },
  lastIndex: { id: 108, uid: '3489867381758274427' },
  entities: [
    profileEntity,
    tagEntity,
    coreObjectStateEntity,
    favoriteEntity,
    libraryItemEntity,
    cachedMultipartPageEntity,
    recentEntity,
    trackDownloadEntity,
    downloadableEntity,
    bugReportEntity,
    playlistEntity,
    locationEntity,
    messageEntity,
    pendingMessageActionEntity,
    bannedItemEntity,
    albumRatingEntity,
    dspPresetEntity,
    equalizerPresetEntity,
    pendingCloudMutationEntity,
    cloudSyncTokenEntity,
    deviceSettingsEntity,
    playlistFolderEntity,
    backgroundImageCachingEntity,
    pendingMutationEntity,
    listenLaterEntity,
    tokenEntity,
    pageCacheRebuildGenerationEntity,
    longPagePartEntity,
    lastToldEditEntity,
  ],
})

/**
 * Each thread has its own, as a worker loads its modules afresh.
 */
let storeModel: StoreModel | undefined

/** For `Store.attach`, in any thread. Made at the first call: some of these modules need the store themselves. */
export function getStoreModel(): StoreModel {
  // Callers share this one object, so a change made to it by one would reach them all.
  storeModel ??= makeStoreModel()
  return storeModel
}
