/*
 * Sets up a gallery page from which the object menus, the filter menus and the notices can be
 * opened over a sample core. The core, one album and the genres are made once while the module
 * loads, and later renders share them. The page wraps its content in the scopes for the core, the
 * menus and the toasts. Inside, a row finds the album by its id, and buttons open the rest. The
 * chosen filters live in the page's own state, so a change made in the menu comes back as a new
 * caption on its button.
 */
import { useState } from 'react'
import { PrimaryButton } from '#src/design_system/controls/buttons/buttons.tsx'
import { routedPages } from '#src/design_system/gallery/routed_page.tsx'
import { Section, wrapped } from '#src/design_system/gallery/section.tsx'
import { albumMetadata } from '#src/library/objects/testing/test_core.ts'
import { objectMenusKey } from '#src/ui/menus/object_menus.ts'
import { AlbumRow } from '#src/ui/objects/albums/album_row.tsx'
import { CoreObjectWidget } from '#src/ui/objects/core_object_widget.tsx'
import { SampleCore, SampleCoreScope } from '#src/ui/objects/testing/sample_core.tsx'
import { StationFilterMenu } from '#src/ui/radio/station_filter_menu.tsx'
import { GenresButton } from '#src/ui/services/qobuz/genres_filter_menu.tsx'
import { ModelessDialogToastManagerProvider } from '#src/ui/toasts/toasts.tsx'
import type { GalleryPage } from '#toolkit/gallery/gallery.tsx'
import { Inherited } from '#toolkit/tree/inherited.tsx'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { allObjectMenus } from './all_object_menus.tsx'
import { CopyrightDrawer } from './copyright_drawer.tsx'

/**
 * Lives as long as the module, not as long as the page, so what a menu changes in it is still
 * there when the page is drawn again.
 */
const core = new SampleCore()
/**
 * The name doubles as the id, so two artists need different names to count as two.
 */
const artist = (name: string) => ({ artistId: name, name })
/**
 * The id 'menu' has to match the objectId that the widget in the first section asks for.
 */
const album = albumMetadata('menu', {
  title: 'Letters to the Lighthouse, and Other Songs That Were Written in One Winter',
  albumArtist: 'Tilda Marrow and the Reed Cutters',
  mainArtists: [
    artist('Tilda Marrow'),
    artist('The Reed Cutters of the Northern Lowlands and Their Friends'),
  ],
  source: 'Local',
  contentSource: 'Local',
  isDownloadSupported: true,
})
// 754 seconds are 12 minutes and 34 seconds.
Object.assign(core.player, { lengthSecondsRemaining: 754 })
// Nothing waits for the storing; the module goes on loading meanwhile.
void core.objects.storeObject('album', album)
const genres = ['Rock', 'jazz', 'Blues', 'Folk'].map(name => ({ id: name, name }))

/**
 * Its context is taken below the three scopes of the page, so the menus that it opens can reach
 * them.
 */
function Menus() {
  const context = useViewContext()
  // Undefined stands for no limit, and the button then says "any km".
  const [radius, setRadius] = useState<number | undefined>(100)
  const [selectedLanguages, setLanguages] = useState<ReadonlySet<string>>(new Set(['English']))
  // Hands over the values of the latest render at the moment of the tap. The setters redraw the
  // button's caption; at the start it reads "100 km, English".
  const filterStations = () =>
    StationFilterMenu.show(context, {
      radius,
      onRadiusChanged: setRadius,
      languages: ['Deutsch', 'English', 'Español'],
      selectedLanguages,
      onLanguagesChanged: setLanguages,
    })
  return (
    <View ref={context.ref}>
      <Section title="The menu of a thing">
        <CoreObjectWidget type="album" objectId="menu" builder={found => <AlbumRow album={found} />} />
      </Section>
      <Section title="Filters">
        <View style={wrapped}>
          <PrimaryButton automationId="stations" onTap={filterStations}>
            {`${radius ?? 'any'} km, ${[...selectedLanguages].join(', ')}`}
          </PrimaryButton>
          <GenresButton genres={genres} />
        </View>
      </Section>
      <Section title="Others">
        <PrimaryButton automationId="notices" onTap={() => CopyrightDrawer.show(context)}>
          Notices
        </PrimaryButton>
      </Section>
    </View>
  )
}

/**
 * The order of the scopes matters less than that all of them are above the content, which opens
 * menus and drawers with a context from inside.
 */
export const menuPages: GalleryPage[] = routedPages('object menus', () => (
  <SampleCoreScope core={core}>
    <Inherited of={objectMenusKey} value={allObjectMenus}>
      <ModelessDialogToastManagerProvider>
        <Menus />
      </ModelessDialogToastManagerProvider>
    </Inherited>
  </SampleCoreScope>
))
