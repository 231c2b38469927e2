// The sizes of the phone's gestures, in pixels.
/** A finger that moves further is neither tapping nor pressing. */
export const MOVE_TOLERANCE_PX = 10

export const TOUCH_MENU_WIDTH = 240
export const TOUCH_MENU_MARGIN = 8
export const TOUCH_MENU_OFFSET = 14

export const SWIPE_ACTION_WIDTH = 84
/** Of the actions' whole width: a row that is let go beyond it stays open. */
export const SWIPE_OPEN_FRACTION = 0.4

export const PULL_REFRESH_THRESHOLD = 72
export const PULL_REFRESH_MAX = 132
