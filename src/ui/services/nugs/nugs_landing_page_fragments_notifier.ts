/*
 * Lists the sections of the landing page's three tabs in a table and hands it to
 * `LandingPageState`, together with the prefix of the part names and the request that opens the
 * answer.
 */
import { ShowsData } from '#src/server_answers/sections/object_lists.ts'
import { NugsArtistsData, NugsDecadesData } from '#src/server_answers/sections/show_sections.ts'
import type { PageCore } from '#src/ui/page_states/multipart_page_state.ts'
import { awaited, LandingPageState, type SectionLine } from '#src/ui/services/landing_page_state.ts'

/**
 * The first name follows the prefix in the answer, the second is the section's own. They differ
 * only for `my_followed_artists`, which shows the same part as `followed_artists` in another tab.
 */
const tabs = {
  whatsNewFragments: [
    ['followed_artists', 'followed_artists', NugsArtistsData, awaited],
    ['recently_added_shows', 'recently_added_shows', ShowsData, awaited],
    ['most_popular_releases', 'most_popular_releases', ShowsData, awaited],
    ['artists_you_might_like', 'artists_you_might_like', NugsArtistsData, awaited],
    ['recommended_shows', 'recommended_shows', ShowsData, awaited],
    ['featured_artists', 'featured_artists', NugsArtistsData, awaited],
  ],
  browseFragments: [
    ['browse_artists', 'browse_artists', NugsArtistsData, awaited],
    ['browse_years', 'browse_years', NugsDecadesData, awaited],
  ],
  myNugsFragments: [
    ['followed_artists', 'my_followed_artists', NugsArtistsData, awaited],
    ['my_shows', 'my_shows', ShowsData, awaited],
  ],
} satisfies Record<string, SectionLine[]>

/**
 * The tab names in the type come from the table, so they can't drift apart.
 */
export class NugsLandingPageFragmentsNotifier extends LandingPageState<keyof typeof tabs> {
  constructor(core: PageCore) {
    super(core, {
      pageName: 'NugsLanding',
      prefix: 'page.nugslanding.',
      tabs,
      // One request brings the sections of all tabs.
      open: (api, settings) => api.getNugsLandingPage(settings),
    })
  }
}
