/*
 * Shows how many pictures the screen, the memory and the storage hold, and empties both caches of
 * server images. `Counts` does its reading as a component of its own, and `clear` has it mounted
 * anew through a changed key.
 */
import { useState } from 'react'
import { unawaited } from '#common/failures.ts'
import { UriImageCacheManager } from '#src/library/images/uri_image_cache_manager.ts'
import { usePromised } from '#src/ui/layout/following.ts'
import { servedImages } from '#src/ui/pictures/served_images.ts'
import { useInherited } from '#toolkit/tree/inherited.tsx'
import { countPictures } from '#toolkit/tree/pictures.ts'
import { screenKey } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { PanelButton } from '../panel_button.tsx'
import { ReadOut } from '../read_out.tsx'

/** How many pictures of the server the screen and the phone hold. */
export function ImageCacheInfo() {
  const images = UriImageCacheManager.instance
  const [clearings, setClearings] = useState(0)
  // The counter is raised last, so that the new counts are taken after both caches have been
  // emptied. If emptying the stored images fails, none of the later steps run and the old counts
  // stay.
  const clear = async () => {
    await images.emptyCache()
    images.emptyMemoryCache()
    servedImages.renewNames()
    // The updater form takes the latest count: after the `await`, the `clearings` of this render
    // may be out of date.
    setClearings(count => count + 1)
  }
  return (
    <View style={{ gap: 8 }}>
      <Counts key={clearings} />
      <PanelButton
        onTap={() => unawaited(clear(), 'clearing the pictures')}
        style={{ alignSelf: 'flex-end' }}
      >
        Clear Image Caches
      </PanelButton>
    </View>
  )
}

/**
 * The two promised numbers arrive independently, and each line says 'loading' until its own is
 * there. `??` lets a real 0 through, which `||` would hide.
 */
function Counts() {
  const images = UriImageCacheManager.instance
  // The `!` makes it a precondition that a screen is inherited here.
  const screen = useInherited(screenKey)!
  const pictures = usePromised(() => countPictures(screen), undefined)
  const stored = usePromised(async () => (await images.storedKeys()).length, undefined)
  const lines = [
    `screen, loading: ${pictures?.loading ?? 'loading'}`,
    `screen, shown: ${pictures?.shown ?? 'loading'}`,
    `server images, in memory: ${images.memoryKeyCount}`,
    `server images, stored: ${stored ?? 'loading'}`,
  ]
  return <ReadOut lines={lines} />
}
