/*
 * Serves the application's remote values by the beginnings of their names. The route reads the map
 * anew on each call, so a value set in `values` while the server runs shows in the next answer.
 */
import { z } from 'zod'
import { json } from '../http/answers.ts'
import { openTo } from './guards.ts'

/** All that the application knows. */
const screenLanguages = [
  ...[
    'en',
    'ar',
    'ar_EG',
    'bg',
    'cs',
    'da',
    'de',
    'el',
    'es',
    'fi',
    'fr',
    'he',
    'hu',
    'it',
    'ja',
    'ko',
    'nl',
    'no',
  ],
  ...['pl', 'pt', 'pt_BR', 'ro', 'ru', 'sv', 'th', 'tr', 'uk', 'vi', 'zh_Hans', 'zh_Hant'],
]

/** The remote values of the application. What is not here is unset, and the application's defaults hold. */
export class Bits {
  /**
   * The names are whole keys, not nested objects, because the route compares them as text from
   * their first character.
   */
  readonly values = new Map<string, unknown>(
    Object.entries({
      'tarnmobile.core_sync.api_version': 5,
      'tarnmobile.tablet_layouts.enabled.prod': true,
      'tarnmobile.keep_alive_window.enabled.prod': true,
      'tarnmobile.focus.enabled.prod': true,
      'tarnmobile.in_app_review.enabled': true,
      'tarnmobile.live_radio.enabled': true,
      'tarnmobile.universal_sharing_links.enabled': true,
      // Without log files there would be nothing to send.
      'tarnmobile.logging.local_disk.level': 'INFO',
      'tarnmobile.logging.local_disk.upload.by_user.enabled': true,
      'tarnmobile.dev_modal.enabled': false,
      'tarnmobile.playback_benchmarking.enabled': false,
      'tarnmobile.connection.offer_log_in_again.session_revoked.enabled': true,
      'tarnmobile.connection.tarn_lumo_link_probe.enabled': true,
      'tarnmobile.webauth.use_webview_target_brands': [],
      'tarnmobile.internationalization.enabled_languages': screenLanguages,
      'tarnmobile.internationalization.enabled_localization_languages': ['en', 'de', 'fr', 'es', 'sv'],
    }),
  )
}

export const bitRoutes = [
  openTo.theApplication.post('/1/q/:prefixes', z.looseObject({}), ({ home, params }) => {
    // Empty parts must go, since every name starts with the empty text and a stray comma would
    // otherwise ask for all values. Without any prefix the answer is an empty object.
    const prefixes = (params.prefixes ?? '').split(',').filter(Boolean)
    // Asking for `tarnmobile.focus,tarnmobile.live_radio` gives `tarnmobile.focus.enabled.prod`
    // and `tarnmobile.live_radio.enabled`.
    const asked = [...home.bits.values].filter(([name]) => prefixes.some(prefix => name.startsWith(prefix)))
    return json(Object.fromEntries(asked))
  }),
]
