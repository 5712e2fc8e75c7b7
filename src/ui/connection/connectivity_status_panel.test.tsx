/*
 * Mounts the panel in a classic theme with facts that make both cloud and server answer, and
 * checks that their dots have a colour. It guards the fallback in the panel for themes that lack
 * the connection colour: without it the background would be undefined.
 */
import { expect, test } from 'vitest'
import { StateHolder } from '#common/state_holder.ts'
import type { ConnectivityCubit } from '#src/connectivity/network/connectivity_cubit.ts'
import { givenConnected } from '#src/connectivity/network/testing/test_connectivity.ts'
import { TarnTheme } from '#src/design_system/themes/theme.tsx'
import { Locale } from '#src/l10n/locale.ts'
import { Localizations } from '#src/l10n/localizations.tsx'
import { connectivityKey } from '#src/ui/connectivity_app_providers.tsx'
import { mount } from '#toolkit/testing/mount.tsx'
import { Inherited } from '#toolkit/tree/inherited.tsx'
import { ConnectivityStatusPanel } from './connectivity_status_panel.tsx'

const { connection, ...others } = (await givenConnected()).controller.state
const facts = { ...others, connection: { ...connection, verdict: 'reachable', cloudReach: 'reachable' } }

test('in a classic theme, too, one sees that cloud and server answer', () => {
  const screen = mount(
    <TarnTheme type="classicLight">
      <Localizations locale={new Locale('en')}>
        <Inherited of={connectivityKey} value={new StateHolder(facts) as unknown as ConnectivityCubit}>
          <ConnectivityStatusPanel />
        </Inherited>
      </Localizations>
    </TarnTheme>,
  )
  // Dots carry their state as test id, while the mark on the phone has none, so just the cloud and
  // the server are found.
  const dots = screen.allById('connected').map(({ props }) => props.style)
  // The length matters as well: one dot or three would fail, as would a background that isn't a
  // string.
  expect(dots).toEqual(Array(2).fill(expect.objectContaining({ backgroundColor: expect.any(String) })))
})
