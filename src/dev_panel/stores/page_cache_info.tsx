/*
 * Shows the state of the kept pages and lets developers clear them, rebuild them or switch forced
 * offline mode. A rebuild is judged by two marks: the generation must have grown, and
 * `needsToRebuildPageCache` must no longer be set. `rebuildPageCache` needs only part of the core
 * and returns text, so it also works without the view.
 */
import { useState } from 'react'
import { unawaited } from '#common/failures.ts'
import { di } from '#common/service_locator.ts'
import type { Core } from '#src/core/core.ts'
import { CachedMultipartPage } from '#src/database/cached_multipart_page.ts'
import { PageCacheRebuildGeneration } from '#src/database/page_cache_rebuild_generation.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import { useConnectivity } from '#src/ui/connectivity_app_providers.tsx'
import { View } from '#toolkit/views/basic.ts'
import { useWork } from '../deeds.ts'
import { ButtonRow, PanelButton } from '../panel_button.tsx'
import { ReadOut, usePolled } from '../read_out.tsx'

type CachingCore = Pick<Core, 'connectivity' | 'pageCache' | 'rebuildPageCache' | 'store'>

/** Has all kept pages renewed, whether they need it or not, and tells what became of it. */
export async function rebuildPageCache(core: CachingCore): Promise<string> {
  // This comes before the flag is touched, so a skipped rebuild leaves the preference as it was.
  if (!core.connectivity.isOnline) return 'rebuild skipped — offline'
  const { browseSettings } = di.get(PreferencesManager)
  // Kept from before the rebuild as the measure of progress: 4 followed by 5 passes, 4 followed by
  // 4 is reported as stuck.
  const before = core.pageCache.generation
  // This both asks for the rebuild and serves as the mark read below: if it is still true after
  // the `await`, the pages are not complete.
  browseSettings.needsToRebuildPageCache = true
  await core.rebuildPageCache()
  const after = core.pageCache.generation
  if (after <= before) return `rebuild FAILED — generation stuck at ${after}`
  // A new generation begins before its pages are there.
  if (browseSettings.needsToRebuildPageCache) return `rebuild FAILED — generation ${after} is not complete`
  return `rebuild OK — generation ${before} to ${after}`
}

/**
 * Called again for each poll, so it asks the store for counts and loads no records.
 */
function countsOf({ pageCache, store }: CachingCore): string[] {
  return [
    ` === Cached page count: ${store.box(CachedMultipartPage).count()}`,
    ` === Rebuild generation: ${pageCache.generation}`,
    ` === Generation rows: ${store.box(PageCacheRebuildGeneration).count()} (expect 0 or 1)`,
  ]
}

/** The pages that are kept for when there is no connection. */
export function PageCacheInfo({ core }: { core: Core }) {
  const [status, setStatus] = useState<string>()
  const [isRebuilding, rebuild] = useWork('renewing the pages', async () => {
    // Takes the last outcome off the screen while the new run goes on. If the rebuild rejects, no
    // status is set and the error passes to `useWork`.
    setStatus(undefined)
    setStatus(await rebuildPageCache(core))
  })
  return (
    <View style={{ gap: 8 }}>
      <ButtonRow>
        <PanelButton onTap={() => unawaited(core.pageCache.clear(), 'clearing the pages')}>
          Clear page cache
        </PanelButton>
        <PanelButton enabledState={isRebuilding ? 'disabled' : 'enabled'} onTap={rebuild}>
          {isRebuilding ? 'Rebuilding page cache…' : 'Rebuild page cache'}
        </PanelButton>
        <OfflineModeButton core={core} />
      </ButtonRow>
      <ReadOut lines={[...usePolled(() => countsOf(core)), ...(status ? [` === ${status}`] : [])]} />
    </View>
  )
}

function OfflineModeButton({ core: { connectivity } }: { core: Core }) {
  // Follows the `offlineMode` of the connection and not the tap itself, so the label changes once
  // the state has.
  const isOffline = useConnectivity(({ connection }) => connection.offlineMode)
  return (
    <PanelButton onTap={() => connectivity.setForcedOffline(!isOffline)}>
      {isOffline ? 'Go online' : 'Go offline'}
    </PanelButton>
  )
}
