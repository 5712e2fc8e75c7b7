/*
 * Offers chips that lead to the landing pages of streaming services. The server's list of names is
 * parsed into a set of the known ones, and the section then keeps each service that is both in
 * that set and switched on in the app. What remains becomes a carousel, in which a chip opens its
 * page through the function held by its service. Adding a service takes a name in the list, a
 * Service with its opener and a row in the section's table.
 */
import * as z from 'zod'
import { ButtonFrame } from '#src/design_system/controls/buttons/buttons.tsx'
import { TarnImage, type TarnImageName } from '#src/design_system/controls/images.tsx'
import { reported } from '#src/design_system/log_points/ui_log_point.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useButtonTheme, useColorTheme, useTextTheme } from '#src/design_system/themes/main_theme.tsx'
import { always } from '#src/design_system/themes/state_property.ts'
import { useThemeColor } from '#src/design_system/themes/theme.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import { useCore } from '#src/ui/core_scope.tsx'
import { useBit } from '#src/ui/layout/use_bit.ts'
import { Navigate } from '#src/ui/navigation/navigate.ts'
import { Carousel } from '#src/ui/scrolling/carousel.tsx'
import { Section } from '#src/ui/sections/section.tsx'
import { useViewContext, type ViewContext } from '#toolkit/tree/view_context.ts'
import { Text, View } from '#toolkit/views/basic.ts'
import { Icon } from '#toolkit/views/picture.tsx'

/**
 * Both the type and the check of names derive from this list, so a name added here is accepted
 * from the server at once, though it shows nothing until the section has a row for it.
 */
const services = ['nugs', 'kkbox', 'tidal', 'qobuz'] as const
/** Services whose own pages can be opened from here. */
export type StreamingServiceLandingPage = (typeof services)[number]

/**
 * The list is widened to plain strings because includes would otherwise take only the four literal
 * names, and the point is to ask about any string.
 */
const isKnown = (name: string): name is StreamingServiceLandingPage =>
  (services as readonly string[]).includes(name)

/** Services that this version doesn't know have no page here. */
export const LandingPagesData = z
  .object({ services: z.array(z.string()) })
  .transform(({ services: offered }) => new Set(offered.filter(isKnown)))
/**
 * Shares its name with the schema above, so one import gives both the parser and the type. An
 * answer of "tidal", "other", "tidal" parses to a set with just "tidal".
 */
export type LandingPagesData = ReadonlySet<StreamingServiceLandingPage>

/**
 * What a chip needs to draw itself and to open its page. The name must be the one the server uses,
 * as the offered set is searched by it.
 */
interface Service {
  readonly name: StreamingServiceLandingPage
  readonly label: string
  readonly logo: TarnImageName
  readonly open: (context: ViewContext) => boolean
}

const nugs: Service = { name: 'nugs', label: 'nugs', logo: 'nugsLogoSolid', open: Navigate.nugsLandingPage }
const tidal: Service = {
  name: 'tidal',
  label: 'TIDAL',
  logo: 'tidalLogoSolid',
  open: Navigate.tidalLandingPage,
}
const qobuz: Service = { name: 'qobuz', label: 'Qobuz', logo: 'qobuzIcon', open: Navigate.qobuzLandingPage }
const kkbox: Service = {
  name: 'kkbox',
  label: 'KKBOX',
  logo: 'kkboxSimpleOpaque',
  open: Navigate.kkboxLandingPage,
}

/**
 * Reads a switch through a hook, so it has to be called on every render and in the same order.
 */
const useIsPartnerOn = (name: string) =>
  useBit(`tarnmobile.partner_browsers.${name}.enabled.prod`).getBool(true)

/** The ways to the pages of streaming services, of those that the server offers; nothing without any. */
export function LandingPagesSection({ offered }: { offered: LandingPagesData }) {
  const s = useS()
  const backgroundColor = useThemeColor(colorIds.raisedSurface)
  // All switches are read here, before anything is filtered: asking only for offered services
  // would change the number of hook calls between renders. The order of this table is also the
  // order of the chips, whatever order the server names them in.
  const isOn = [
    [nugs, useCore().flags.enableNugs],
    [tidal, useIsPartnerOn('tidal')],
    [qobuz, useIsPartnerOn('qobuz')],
    [kkbox, useIsPartnerOn('kkbox')],
  ] as const
  // With "qobuz" and "tidal" offered and only the switch of tidal on, one chip remains. An empty
  // array makes flatMap drop a service. The name hides the module's list of names within this
  // function.
  const services = isOn.flatMap(([service, on]) => (on && offered.has(service.name) ? service : []))
  // Has to stay below the hooks above; it spares the page a titled section without chips.
  if (services.length === 0) return null
  return (
    <Section title={s.services} sectionId="SearchServices" diagnosticName="Landing Pages">
      <View style={{ backgroundColor, paddingVertical: 16 }}>
        <Carousel
          height={48}
          itemWidth={140}
          automationId="search_services_row"
          items={services.map(service => <ServiceLandingChip key={service.name} service={service} />)}
        />
      </View>
    </Section>
  )
}

function ServiceLandingChip({ service: { label, logo, open } }: { service: Service }) {
  // One context serves the press report, the opening of the page and the ref of the inner view.
  const context = useViewContext()
  const { ink: color } = useColorTheme()
  const { buttonTextStyle } = useTextTheme()
  const { toggleChipUnselected } = useButtonTheme()
  return (
    <ButtonFrame
      automationId="search_service"
      buttonStyle={{
        ...toggleChipUnselected,
        padding: { paddingStart: 16, paddingEnd: 16, paddingTop: 0, paddingBottom: 0 },
        shape: always({ borderRadius: 24 }),
      }}
      height={48}
      isSquare={false}
      onPress={reported(context, 'button', 'pressed', () => open(context))}
    >
      <View ref={context.ref} style={{ flexDirection: 'row', alignItems: 'center', color }}>
        <TarnImage image={logo} style={{ width: 30, height: 30, color }} />
        <Text style={[buttonTextStyle, { color, marginStart: 8, marginEnd: 10 }]}>{label}</Text>
        <Icon name="forward" size={12} />
      </View>
    </ButtonFrame>
  )
}
