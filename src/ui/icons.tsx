import type { ComponentProps, ReactElement } from 'react'
import { joinClassNames } from './class-names'
import { cssVars } from './css-vars'

/** Without a `size`, the piece that an icon stands in sizes it. Without a `title`, screen readers pass it by. */
type IconProps = ComponentProps<'svg'> & { size?: number; title?: string }
export type IconComponent = (props: IconProps) => ReactElement

export const ICON_PROPS = {
  viewBox: '0 0 24 24',
  fill: 'none',
  stroke: 'currentColor',
  strokeWidth: 1.7,
  strokeLinecap: 'round',
  strokeLinejoin: 'round',
} as const

const GLYPH_PROPS = { strokeWidth: 1.5 } as const

/* @__NO_SIDE_EFFECTS__ */
function icon(lines: string, thickMarks?: string): IconComponent {
  return function Icon({ size, title, className, style, ...attributes }) {
    return (
      // biome-ignore lint/a11y/noSvgWithoutTitle: it has a title or is hidden
      <svg {...ICON_PROPS} aria-hidden={title ? undefined : true} className={joinClassNames('kv-icon', className)} style={size ? { ...cssVars({ i: `${size}px` }), ...style } : style} {...attributes}>
        {title && <title>{title}</title>}
        {lines && <path d={lines} />}
        {thickMarks && <path d={thickMarks} strokeWidth={2.4} />}
      </svg>
    )
  }
}

/* @__NO_SIDE_EFFECTS__ */
function lighter(Icon: IconComponent): IconComponent {
  return (props) => <Icon {...GLYPH_PROPS} {...props} />
}

export const IconArchive = icon('M4.8 4.5h14.4a1.3 1.3 0 0 1 1.3 1.3v1.9a1.3 1.3 0 0 1-1.3 1.3h-14.4a1.3 1.3 0 0 1-1.3-1.3v-1.9a1.3 1.3 0 0 1 1.3-1.3zM5 9v8.5a2 2 0 0 0 2 2h10a2 2 0 0 0 2-2V9M10 13h4')
export const IconArrowDown = icon('M12 5v13.5M6 13l6 6 6-6')
export const IconArrowLeft = icon('M19 12H5M11 6l-6 6 6 6')
export const IconArrowRight = icon('M5 12h14M13 6l6 6-6 6')
export const IconArrowUp = icon('M12 19V5.5M6 11l6-6 6 6')
export const IconAt = icon('M8.4 12a3.6 3.6 0 1 0 7.2 0 3.6 3.6 0 1 0-7.2 0zM15.6 8.4v5a2.5 2.5 0 0 0 5 0V12a8.6 8.6 0 1 0-3.5 6.9')
export const IconBarChart = icon('M5.5 19.5v-5M12 19.5v-9M18.5 19.5v-14')
export const IconBell = icon('M6 16.5V11a6 6 0 0 1 12 0v5.5l1.5 1.5h-15zM10 20.5a2.2 2.2 0 0 0 4 0')
export const IconBellOff = icon('M6 16.5V11c0-1 .2-1.9.6-2.7M9.5 5.5A6 6 0 0 1 18 11v3.5M4.5 18H16M10 20.5a2.2 2.2 0 0 0 4 0M4 4l16 16')
export const IconBold = icon('', 'M7.5 5h5.2a3.4 3.4 0 0 1 0 6.8H7.5zM7.5 11.8h6a3.6 3.6 0 0 1 0 7.2h-6z')
export const IconBolt = icon('M13 3.5 5.5 13.5h5.7l-.7 7 8-10.5h-6z')
export const IconBook = icon('M12 6.5C10 5 7.3 4.5 4 4.8v13c3.3-.3 6 .2 8 1.7 2-1.5 4.7-2 8-1.7v-13c-3.3-.3-6 .2-8 1.7zM12 6.5v13')
export const IconBranch = icon('M5 5.5a2 2 0 1 0 4 0 2 2 0 1 0-4 0zM5 18.5a2 2 0 1 0 4 0 2 2 0 1 0-4 0zM15 7.5a2 2 0 1 0 4 0 2 2 0 1 0-4 0zM7 7.5v9M17 9.5c0 4-6 3-9.5 7')
export const IconBriefcase = icon('M6 7.5h12a2.5 2.5 0 0 1 2.5 2.5v7a2.5 2.5 0 0 1-2.5 2.5h-12a2.5 2.5 0 0 1-2.5-2.5v-7a2.5 2.5 0 0 1 2.5-2.5zM9 7.5V6a1.5 1.5 0 0 1 1.5-1.5h3A1.5 1.5 0 0 1 15 6v1.5M3.7 12.5h16.6M12 11.5v2')
export const IconBulb = icon('M9.5 17.5c0-2-3.5-3.5-3.5-7.5a6 6 0 0 1 12 0c0 4-3.5 5.5-3.5 7.5zM10 20.5h4')
export const IconCalendar = icon('M7 5h10a3 3 0 0 1 3 3v9a3 3 0 0 1-3 3h-10a3 3 0 0 1-3-3v-9a3 3 0 0 1 3-3zM4 9.8h16M8.3 3.2v3.3M15.7 3.2v3.3', 'M8.5 13.5h.01M12 13.5h.01M15.5 13.5h.01M8.5 16.7h.01M12 16.7h.01')
export const IconCamera = icon('M3.5 9a2 2 0 0 1 2-2h2L9 4.5h6L16.5 7h2a2 2 0 0 1 2 2v8.5a2 2 0 0 1-2 2h-13a2 2 0 0 1-2-2zM8.7 13a3.3 3.3 0 1 0 6.6 0 3.3 3.3 0 1 0-6.6 0z')
export const IconCameraSwitch = icon('M3.5 9a2 2 0 0 1 2-2h2L9 4.5h6L16.5 7h2a2 2 0 0 1 2 2v8.5a2 2 0 0 1-2 2h-13a2 2 0 0 1-2-2zM8.8 11.8a3.5 3.5 0 0 1 6.2-.4M15.4 9.6v2.2h-2.2M15.2 14.4a3.5 3.5 0 0 1-6.2.4M8.6 16.6v-2.2h2.2')
export const IconChatDots = icon('M20.5 11.7c0 4.2-3.8 7.3-8.5 7.3-1 0-2-.1-2.9-.4L4.5 20l1.2-3.5A6.8 6.8 0 0 1 3.5 11.7C3.5 7.5 7.3 4.5 12 4.5s8.5 3 8.5 7.2z', 'M8.5 11.8h.01M12 11.8h.01M15.5 11.8h.01')
export const IconCheck = icon('M5 12.5l4.5 4.5L19 7.5')
export const IconCheckCircle = icon('M3.5 12a8.5 8.5 0 1 0 17 0 8.5 8.5 0 1 0-17 0zM8.4 12.3l2.5 2.5 4.8-5.2')
export const IconChevronDown = icon('M6.5 9.5l5.5 5.5 5.5-5.5')
export const IconChevronLeft = icon('M14.5 6.5 9 12l5.5 5.5')
export const IconChevronRight = icon('M9.5 6.5l5.5 5.5-5.5 5.5')
export const IconChevronUp = icon('M6.5 14.5l5.5-5.5 5.5 5.5')
export const IconClock = icon('M3.5 12a8.5 8.5 0 1 0 17 0 8.5 8.5 0 1 0-17 0zM12 7.5V12l3 2')
export const IconClose = icon('M6.5 6.5l11 11M17.5 6.5l-11 11')
export const IconCluster = icon('M9.3 5.8a2.7 2.7 0 1 0 5.4 0 2.7 2.7 0 1 0-5.4 0zM3.1 12a2.7 2.7 0 1 0 5.4 0 2.7 2.7 0 1 0-5.4 0zM15.5 12a2.7 2.7 0 1 0 5.4 0 2.7 2.7 0 1 0-5.4 0zM9.3 18.2a2.7 2.7 0 1 0 5.4 0 2.7 2.7 0 1 0-5.4 0z')
export const IconCode = icon('M8.5 7.5l-4.7 4.5 4.7 4.5M15.5 7.5l4.7 4.5-4.7 4.5')
export const IconCodeBlock = icon('M6.5 4.5h11a3 3 0 0 1 3 3v9a3 3 0 0 1-3 3h-11a3 3 0 0 1-3-3v-9a3 3 0 0 1 3-3zM9.5 9.5l-2.7 2.5 2.7 2.5M14.5 9.5l2.7 2.5-2.7 2.5')
export const IconCoins = icon('M5 7a7 3 0 1 0 14 0 7 3 0 1 0-14 0zM5 7v5c0 1.7 3.1 3 7 3s7-1.3 7-3V7M5 12v5c0 1.7 3.1 3 7 3s7-1.3 7-3v-5')
export const IconColumns = icon('M6.8 4.5h10.4a2.8 2.8 0 0 1 2.8 2.8v9.4a2.8 2.8 0 0 1-2.8 2.8h-10.4a2.8 2.8 0 0 1-2.8-2.8v-9.4a2.8 2.8 0 0 1 2.8-2.8zM9.3 4.7v14.6M14.7 4.7v14.6')
export const IconCopy = icon('M11 8.5h6.5a2.5 2.5 0 0 1 2.5 2.5v6.5a2.5 2.5 0 0 1-2.5 2.5h-6.5a2.5 2.5 0 0 1-2.5-2.5v-6.5a2.5 2.5 0 0 1 2.5-2.5zM15.5 5.5A2 2 0 0 0 13.6 4H6.5A2.5 2.5 0 0 0 4 6.5v7.1a2 2 0 0 0 1.5 1.9')
export const IconCube = icon('M12 3.5 19.5 7.7v8.6L12 20.5l-7.5-4.2V7.7zM4.7 7.8 12 12l7.3-4.2M12 12v8.3')
export const IconDocument = icon('M6 3.5h7.5L18.5 8.5V19a1.5 1.5 0 0 1-1.5 1.5H6.9A1.4 1.4 0 0 1 5.5 19V5A1.5 1.5 0 0 1 7 3.5zM13.3 3.7v5h5M8.8 13h6.4M8.8 16.3h4.4')
export const IconDownload = icon('M12 4v11M7.5 10.8l4.5 4.5 4.5-4.5M5 19.5h14')
export const IconExternal = icon('M10.5 5H7a2.5 2.5 0 0 0-2.5 2.5V17A2.5 2.5 0 0 0 7 19.5h9.5A2.5 2.5 0 0 0 19 17v-3.5M14.5 4H20v5.5M19.7 4.3 11.5 12.5')
export const IconEye = icon('M2.8 12C4.8 7.9 8 5.8 12 5.8s7.2 2.1 9.2 6.2c-2 4.1-5.2 6.2-9.2 6.2S4.8 16.1 2.8 12zM9.2 12a2.8 2.8 0 1 0 5.6 0 2.8 2.8 0 1 0-5.6 0z')
export const IconFolder = icon('M3.5 7.5a2 2 0 0 1 2-2h3.6l2.2 2.5h7.2a2 2 0 0 1 2 2v7a2 2 0 0 1-2 2h-13a2 2 0 0 1-2-2zM3.7 11.5h16.6')
export const IconFolderOpen = icon('M3.5 17V7.5a2 2 0 0 1 2-2h3.6l2.2 2.5H17a2 2 0 0 1 2 2v1.5M3.5 17l3-5.5h15l-2.7 6.3A2 2 0 0 1 17 19H5.5a2 2 0 0 1-2-2')
export const IconGrid = icon(
  'M5.8 4h2.9a1.8 1.8 0 0 1 1.8 1.8v2.9a1.8 1.8 0 0 1-1.8 1.8h-2.9a1.8 1.8 0 0 1-1.8-1.8v-2.9a1.8 1.8 0 0 1 1.8-1.8zM15.3 4h2.9a1.8 1.8 0 0 1 1.8 1.8v2.9a1.8 1.8 0 0 1-1.8 1.8h-2.9a1.8 1.8 0 0 1-1.8-1.8v-2.9a1.8 1.8 0 0 1 1.8-1.8zM5.8 13.5h2.9a1.8 1.8 0 0 1 1.8 1.8v2.9a1.8 1.8 0 0 1-1.8 1.8h-2.9a1.8 1.8 0 0 1-1.8-1.8v-2.9a1.8 1.8 0 0 1 1.8-1.8zM15.3 13.5h2.9a1.8 1.8 0 0 1 1.8 1.8v2.9a1.8 1.8 0 0 1-1.8 1.8h-2.9a1.8 1.8 0 0 1-1.8-1.8v-2.9a1.8 1.8 0 0 1 1.8-1.8z',
)
export const IconHeadphones = icon('M4 15v-3a8 8 0 0 1 16 0v3M5.8 13.5h0.4a1.8 1.8 0 0 1 1.8 1.8v2.9a1.8 1.8 0 0 1-1.8 1.8h-0.4a1.8 1.8 0 0 1-1.8-1.8v-2.9a1.8 1.8 0 0 1 1.8-1.8zM17.8 13.5h0.4a1.8 1.8 0 0 1 1.8 1.8v2.9a1.8 1.8 0 0 1-1.8 1.8h-0.4a1.8 1.8 0 0 1-1.8-1.8v-2.9a1.8 1.8 0 0 1 1.8-1.8z')
export const IconHidePanel = icon('M7 4.5h10a3 3 0 0 1 3 3v9a3 3 0 0 1-3 3h-10a3 3 0 0 1-3-3v-9a3 3 0 0 1 3-3zM14.5 4.7v14.6M8 10l2 2-2 2')
export const IconHistory = icon('M4.6 8.8A8.2 8.2 0 1 1 4 13.5M4 4.5V9h4.5M12.2 8v4.3l2.8 1.8')
export const IconImage = icon('M6 5h12a2.5 2.5 0 0 1 2.5 2.5v9a2.5 2.5 0 0 1-2.5 2.5h-12a2.5 2.5 0 0 1-2.5-2.5v-9a2.5 2.5 0 0 1 2.5-2.5zM7.3 9.8a1.5 1.5 0 1 0 3 0 1.5 1.5 0 1 0-3 0zM4 17l5-4 3 2.3 3.7-3.6L20.3 16')
export const IconInfo = icon('M3.5 12a8.5 8.5 0 1 0 17 0 8.5 8.5 0 1 0-17 0zM12 11.3v4.9', 'M12 8h.01')
export const IconItalic = icon('M10 5h7M7 19h7M13.8 5l-3.6 14')
export const IconKeyboard = icon('M5.5 6h13a2.5 2.5 0 0 1 2.5 2.5v7a2.5 2.5 0 0 1-2.5 2.5h-13a2.5 2.5 0 0 1-2.5-2.5v-7a2.5 2.5 0 0 1 2.5-2.5zM8 14h8', 'M7 10h.01M10.3 10h.01M13.7 10h.01M17 10h.01')
export const IconLink = icon('M10 14a4 4 0 0 0 5.7 0l3-3A4 4 0 0 0 13 5.3l-1 1M14 10a4 4 0 0 0-5.7 0l-3 3a4 4 0 0 0 5.7 5.7l1-1')
export const IconList = icon('M9 6.5h11M9 12h11M9 17.5h11', 'M4.5 6.5h.01M4.5 12h.01M4.5 17.5h.01')
export const IconLock = icon('M7.5 10.5h9a2.5 2.5 0 0 1 2.5 2.5v4.5a2.5 2.5 0 0 1-2.5 2.5h-9a2.5 2.5 0 0 1-2.5-2.5v-4.5a2.5 2.5 0 0 1 2.5-2.5zM8 10.5V8a4 4 0 0 1 8 0v2.5')
export const IconLogOut = icon('M14 4.5H7a2 2 0 0 0-2 2v11a2 2 0 0 0 2 2h7M10.5 12H20M16.5 8.5 20 12l-3.5 3.5')
export const IconMail = icon('M6 5.5h12a2.5 2.5 0 0 1 2.5 2.5v8a2.5 2.5 0 0 1-2.5 2.5h-12a2.5 2.5 0 0 1-2.5-2.5v-8a2.5 2.5 0 0 1 2.5-2.5zM4.5 7.5l7.5 5.7 7.5-5.7')
export const IconMenu = icon('M4 6.5h16M4 12h16M4 17.5h16')
export const IconMessage = icon('M20.5 11.7c0 4.2-3.8 7.3-8.5 7.3-1 0-2-.1-2.9-.4L4.5 20l1.2-3.5A6.8 6.8 0 0 1 3.5 11.7C3.5 7.5 7.3 4.5 12 4.5s8.5 3 8.5 7.2z')
export const IconMic = icon('M12 3.5h0a3 3 0 0 1 3 3v5a3 3 0 0 1-3 3h0a3 3 0 0 1-3-3v-5a3 3 0 0 1 3-3zM5.5 11.5a6.5 6.5 0 0 0 13 0M12 18v3')
export const IconMicOff = icon('M9.2 5.4A3 3 0 0 1 15 6.5v4.3M13.4 14.1A3 3 0 0 1 9 11.5V9.3M5.5 11.5a6.5 6.5 0 0 0 10.6 5M18.5 11.5c0 .8-.1 1.5-.4 2.2M12 18v3M4 4l16 16')
export const IconMinus = icon('M5 12h14')
export const IconMonitor = icon('M5.7 4.5h12.6a2.2 2.2 0 0 1 2.2 2.2v7.1a2.2 2.2 0 0 1-2.2 2.2h-12.6a2.2 2.2 0 0 1-2.2-2.2v-7.1a2.2 2.2 0 0 1 2.2-2.2zM12 16v3.5M8.5 19.5h7')
export const IconMore = icon('', 'M6 12h.01M12 12h.01M18 12h.01')
export const IconNumberedList = icon('M10 6.5h10M10 12h10M10 17.5h10M4.3 5.5l1.4-.8v4M4 14.8c.4-.8 2.4-.9 2.4.5 0 1.2-2.4 1.8-2.4 3.2h2.5')
export const IconPaperclip = icon('M19 11.5l-7.3 7.3a4.6 4.6 0 0 1-6.5-6.5l7.8-7.8a3.1 3.1 0 0 1 4.4 4.4l-7.8 7.8a1.6 1.6 0 0 1-2.2-2.2l7.1-7.1')
export const IconPen = icon('M4.5 19.5 5.5 15.5 16 5a2.1 2.1 0 0 1 3 3L8.5 18.5zM14 7l3 3')
export const IconPhone = icon('M7.5 4H5.7A1.7 1.7 0 0 0 4 5.9C4.6 13.5 10.5 19.4 18.1 20a1.7 1.7 0 0 0 1.9-1.7v-1.8a1.5 1.5 0 0 0-1.1-1.5l-2.5-.7a1.5 1.5 0 0 0-1.5.4l-.9.9a12 12 0 0 1-5.6-5.6l.9-.9a1.5 1.5 0 0 0 .4-1.5L9 5.1A1.5 1.5 0 0 0 7.5 4z')
export const IconPhoneHangUp = icon('M3.6 14.6c-.9-1-.8-2.5.2-3.4 4.6-3.9 11.8-3.9 16.4 0 1 .9 1.1 2.4.2 3.4l-1 1.1a1.4 1.4 0 0 1-1.7.3l-2.2-1.2a1.4 1.4 0 0 1-.7-1.4l.1-1.3a11.5 11.5 0 0 0-5.8 0l.1 1.3a1.4 1.4 0 0 1-.7 1.4L6.3 16a1.4 1.4 0 0 1-1.7-.3z')
export const IconPin = icon('M9 4h6l-.7 6 3.2 3.5h-11L9.7 10zM12 13.5V20')
export const IconPlay = icon('M8 5.5v13l10.5-6.5z')
export const IconPlus = icon('M12 5v14M5 12h14')
export const IconQuote = icon('M10 7.5C7 8.3 5 10.6 5 13.8V17h5v-5H7.3M19 7.5c-3 .8-5 3.1-5 6.3V17h5v-5h-2.7')
export const IconRedo = icon('M15.5 5l4 4-4 4M19.2 9H10a5 5 0 0 0 0 10h5')
export const IconRefresh = icon('M19.5 8.5A8 8 0 0 0 5 8M4.5 4.5V8.5h4M4.5 15.5A8 8 0 0 0 19 16M19.5 19.5v-4h-4')
export const IconRepeat = icon('M4.5 11V9.5a3 3 0 0 1 3-3h11M15.5 3.5l3 3-3 3M19.5 13v1.5a3 3 0 0 1-3 3h-11M8.5 20.5l-3-3 3-3')
export const IconReply = icon('M9.5 6 4.5 11l5 5M4.8 11H14a5.5 5.5 0 0 1 5.5 5.5V18')
export const IconRobot = icon('M8 8h8a3.5 3.5 0 0 1 3.5 3.5v4a3.5 3.5 0 0 1-3.5 3.5h-8a3.5 3.5 0 0 1-3.5-3.5v-4a3.5 3.5 0 0 1 3.5-3.5zM12 8V4.8M2.5 12.5v2.5M21.5 12.5v2.5M9.5 16h5', 'M9 12.3h.01M15 12.3h.01')
export const IconScale = icon('M12 4v16M8 20h8M5 7.5 12 6l7 1.5M5 7.5l-2.3 6a2.5 2.5 0 0 0 4.6 0zM19 7.5l-2.3 6a2.5 2.5 0 0 0 4.6 0z')
export const IconSearch = icon('M4.5 11a6.5 6.5 0 1 0 13 0 6.5 6.5 0 1 0-13 0zM16 16l4.2 4.2')
export const IconSend = icon('M20.5 3.8 3.8 10.4l6.7 3.1 3.1 6.7zM10.5 13.5l4.5-4.5')
export const IconServer = icon('M6 4.5h12a2 2 0 0 1 2 2v2.2a2 2 0 0 1-2 2h-12a2 2 0 0 1-2-2v-2.2a2 2 0 0 1 2-2zM6 13.3h12a2 2 0 0 1 2 2v2.2a2 2 0 0 1-2 2h-12a2 2 0 0 1-2-2v-2.2a2 2 0 0 1 2-2z', 'M7.8 7.6h.01M7.8 16.4h.01')
export const IconSettings = icon(
  'M9 12a3 3 0 1 0 6 0 3 3 0 1 0-6 0zM19.2 14.5a1.5 1.5 0 0 0 .3 1.7 2 2 0 1 1-2.7 2.7 1.5 1.5 0 0 0-2.6 1 2 2 0 0 1-4 0 1.5 1.5 0 0 0-2.7-1 2 2 0 1 1-2.7-2.7 1.5 1.5 0 0 0-1-2.6 2 2 0 0 1 0-3.9 1.5 1.5 0 0 0 1-2.6 2 2 0 1 1 2.7-2.7 1.5 1.5 0 0 0 2.6-1 2 2 0 0 1 4 0 1.5 1.5 0 0 0 2.6 1 2 2 0 1 1 2.7 2.7 1.5 1.5 0 0 0 1 2.6 2 2 0 0 1 0 3.9 1.5 1.5 0 0 0-1.2.9z',
)
export const IconShieldCheck = icon('M12 3.5 19 6v5.5c0 4.3-2.8 7.3-7 9-4.2-1.7-7-4.7-7-9V6zM9 12l2.2 2.2L15.2 10')
export const IconSmile = icon('M3.5 12a8.5 8.5 0 1 0 17 0 8.5 8.5 0 1 0-17 0zM8.5 14c.8 1.3 2 2 3.5 2s2.7-.7 3.5-2', 'M9.2 9.8h.01M14.8 9.8h.01')
export const IconSparkles = icon('M11 4c.9 4.8 2.7 6.6 7.5 7.5-4.8.9-6.6 2.7-7.5 7.5-.9-4.8-2.7-6.6-7.5-7.5C8.3 10.6 10.1 8.8 11 4zM19 3.5v3M17.5 5h3')
export const IconStrike = icon('M4.5 12h15M16.5 7.8C16 6 14.3 5 12 5c-2.6 0-4.4 1.3-4.4 3.3 0 .9.3 1.6 1 2.1M7.3 15.8c.4 2 2.2 3.2 4.8 3.2 2.7 0 4.5-1.3 4.5-3.4 0-.6-.1-1.1-.4-1.6')
export const IconTerminal = icon('M5 7.5l4.5 4.5L5 16.5M12 17h7')
export const IconTrash = icon('M4.5 7h15M9.5 7V4.5h5V7M6.5 7l.8 12.5h9.4L17.5 7M10.3 10.5v5.5M13.7 10.5v5.5')
export const IconTrophy = icon('M7.5 4.5h9V10a4.5 4.5 0 0 1-9 0zM7.5 6.5H4c0 3 1.2 4.8 3.8 5.2M16.5 6.5H20c0 3-1.2 4.8-3.8 5.2M12 14.5v5M8.5 19.5h7')
export const IconUndo = icon('M8.5 5 4.5 9l4 4M4.8 9H14a5 5 0 0 1 0 10H9')
export const IconUnlock = icon('M7.5 10.5h9a2.5 2.5 0 0 1 2.5 2.5v4.5a2.5 2.5 0 0 1-2.5 2.5h-9a2.5 2.5 0 0 1-2.5-2.5v-4.5a2.5 2.5 0 0 1 2.5-2.5zM8 10.5V7.5a4 4 0 0 1 7.6-1.7')
export const IconUser = icon('M8.2 8.3a3.8 3.8 0 1 0 7.6 0 3.8 3.8 0 1 0-7.6 0zM4.8 20c.5-3.8 3.3-6 7.2-6s6.7 2.2 7.2 6')
export const IconUserClock = icon('M6.4 8a3.6 3.6 0 1 0 7.2 0 3.6 3.6 0 1 0-7.2 0zM3.5 19.5c.4-3.5 2.9-5.5 6.5-5.5.8 0 1.6.1 2.3.3M13.6 16.8a3.7 3.7 0 1 0 7.4 0 3.7 3.7 0 1 0-7.4 0zM17.3 15v2l1.3.8')
export const IconUserPlus = icon('M6.3 8.5a3.7 3.7 0 1 0 7.4 0 3.7 3.7 0 1 0-7.4 0zM3.2 20c.5-3.7 3.1-5.8 6.8-5.8s6.3 2.1 6.8 5.8M19 7.5v5M16.5 10h5')
const IconUserSparkle = icon('M6.3 8.5a3.7 3.7 0 1 0 7.4 0 3.7 3.7 0 1 0-7.4 0zM3.2 20c.5-3.7 3.1-5.8 6.8-5.8s6.3 2.1 6.8 5.8M18.5 4.5c.3 1.7 1 2.4 2.7 2.7-1.7.3-2.4 1-2.7 2.7-.3-1.7-1-2.4-2.7-2.7 1.7-.3 2.4-1 2.7-2.7z')
export const IconUsers = icon('M5.5 8.5a3.5 3.5 0 1 0 7 0 3.5 3.5 0 1 0-7 0zM2.8 19.5c.4-3.5 2.9-5.5 6.2-5.5s5.8 2 6.2 5.5M15.5 5.3a3.5 3.5 0 0 1 0 6.4M17.8 14.5c2 .8 3.2 2.6 3.4 5')
export const IconVideo = icon('M5.5 6.5h7.5a2.5 2.5 0 0 1 2.5 2.5v6a2.5 2.5 0 0 1-2.5 2.5h-7.5a2.5 2.5 0 0 1-2.5-2.5v-6a2.5 2.5 0 0 1 2.5-2.5zM15.5 10.5l5-2.8v8.6l-5-2.8')
export const IconVolume = icon('M4 9.5h3.5L12 5.5v13l-4.5-4H4zM15.5 9a4 4 0 0 1 0 6M18 6.5a7.5 7.5 0 0 1 0 11')
export const IconWarning = icon('M12 4.5 21 19.5H3zM12 10v4.3', 'M12 16.9h.01')
export const IconWorkPlus = icon('M8 4h8a4 4 0 0 1 4 4v8a4 4 0 0 1-4 4h-8a4 4 0 0 1-4-4v-8a4 4 0 0 1 4-4zM12 8.5v7M8.5 12h7')

// Chat and phone screens draw the same shapes with a lighter line.
export const GlyphAt = lighter(IconAt)
export const GlyphBoard = lighter(IconColumns)
export const GlyphCalendar = lighter(IconCalendar)
export const GlyphChat = lighter(IconMessage)
export const GlyphChevronLeft = lighter(IconChevronLeft)
export const GlyphClock = lighter(IconClock)
export const GlyphCluster = lighter(IconCluster)
export const GlyphDocument = lighter(IconDocument)
export const GlyphMail = lighter(IconMail)
export const GlyphMore = lighter(IconMore)
export const GlyphPage = lighter(IconDocument)
export const GlyphPaperclip = lighter(IconPaperclip)
export const GlyphPin = lighter(IconPin)
export const GlyphPlus = lighter(IconPlus)
export const GlyphRepeat = lighter(IconRepeat)
export const GlyphScale = lighter(IconScale)
export const GlyphSearch = lighter(IconSearch)
export const GlyphSmile = lighter(IconSmile)
export const GlyphTrash = lighter(IconTrash)
export const GlyphUser = lighter(IconUser)
export const GlyphUserSparkle = lighter(IconUserSparkle)
export const GlyphSend: IconComponent = (props) => <IconSend {...props} strokeWidth={2} />

// The marks inside fields.
export const ChevronDownIcon: IconComponent = (props) => <IconChevronDown size={18} strokeWidth={1.75} {...props} />
export const CloseIcon: IconComponent = (props) => <IconClose size={16} strokeWidth={2} {...props} />
