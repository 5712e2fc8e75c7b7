import type { ReactNode } from 'react'
import type { IconName } from '#toolkit/text/icon_names.ts'
import { Pressable, View } from '#toolkit/views/basic.ts'
import { Icon } from '#toolkit/views/picture.tsx'
import { SafeArea, useInsets } from '#toolkit/views/safe_area.tsx'
import type { Color, StyleProp } from '#toolkit/views/style.ts'
import { useColorTheme } from '../themes/main_theme.tsx'

/** A place that the bar leads to. */
export interface NavbarItem {
  key: string
  icon: ReactNode
  /** Shown while one is there. */
  activeIcon: ReactNode
  /** Isn't shown, but read aloud. */
  label: string
}

interface NavbarProps {
  items: readonly NavbarItem[]
  backgroundColor?: Color
}

export const NavbarIcon = ({ icon, selected }: { icon: IconName; selected: boolean }) => {
  const { accent, mutedInk } = useColorTheme()
  return <Icon name={icon} size={34} style={{ color: selected ? accent : mutedInk }} />
}

interface DestinationProps {
  item: NavbarItem
  isSelected: boolean
  onPress: () => void
  style: StyleProp
}

const Destination = ({ item, isSelected, onPress, style }: DestinationProps) => (
  <Pressable
    accessibilityRole="tab"
    accessibilityLabel={item.label}
    accessibilityState={{ selected: isSelected }}
    onPress={onPress}
    style={[{ alignItems: 'center', justifyContent: 'center' }, style]}
  >
    {isSelected ? item.activeIcon : item.icon}
  </Pressable>
)

export interface BottomNavbarProps extends NavbarProps {
  currentIndex: number
  onTap: (index: number) => void
  /** Below the items, such as a notice that the server is away. */
  banner?: ReactNode
}

/** Keeps clear of what the phone has at the lower edge of its screen; the banner takes that room too. */
export function BottomNavbar({ items, backgroundColor, currentIndex, onTap, banner }: BottomNavbarProps) {
  return (
    <View testID="bottom_nav_bar" style={{ backgroundColor }}>
      <View accessibilityRole="tablist" style={{ height: 56, flexDirection: 'row' }}>
        {items.map((item, index) => (
          <Destination
            key={item.key}
            item={item}
            isSelected={index === currentIndex}
            onPress={() => onTap(index)}
            style={{ flex: 1 }}
          />
        ))}
      </View>
      <View style={{ paddingBottom: useInsets().bottom }}>{banner}</View>
    </View>
  )
}

export interface SideNavbarProps extends NavbarProps {
  selectedIndex: number
  onDestinationSelected: (index: number) => void
}

/** Takes the place of the `BottomNavbar` on a wide screen. */
export const SideNavbar = ({
  items,
  backgroundColor,
  selectedIndex,
  onDestinationSelected,
}: SideNavbarProps) => (
  <SafeArea
    testID="nav_rail"
    accessibilityRole="tablist"
    sides={['top', 'bottom']}
    style={{ minWidth: 80, backgroundColor }}
  >
    {items.map((item, index) => (
      <Destination
        key={item.key}
        item={item}
        isSelected={index === selectedIndex}
        onPress={() => onDestinationSelected(index)}
        style={{ height: 64 }}
      />
    ))}
  </SafeArea>
)
