// All of the console's navigation passes through here. What must never break:
//
// 1. While a blocker is installed, nothing changes the page without its yes: no link, no Back or Forward, no sign-out.
// 2. Back and Forward can't be cancelled, so the move is undone first. After a no, every entry is still there.
// 3. After a yes the same move is made again, over the same number of entries.
// 4. While a question is open or a confirmed move is under way, other attempts are dropped, not queued.
// 5. A question that fails is a no.
// 6. Back and Forward first show the way out of a layer that holds unsaved text. Its own buttons always lead back.

export interface EntryState {
  /** Names the run of entries that `kcPosition` counts in. */
  kcSequence?: string
  kcPosition?: number
  /** What the page opens once on arrival. */
  kcPanel?: string
  /** The entry before this one is the list that opened it. */
  kcDetailReturn?: true
  /** The palette's query, for when this entry is current again. */
  kcSearch?: string
}

export interface HistoryAdapter {
  state(): EntryState
  address(): string
  /** The current entry's index, where the browser tells it. */
  index(): number | undefined
  push(state: EntryState, address: string): void
  replace(state: EntryState, address?: string): void
  go(delta: number): void
}

export interface VisitOptions {
  replace?: boolean
  panel?: string
  detail?: boolean
  originSearch?: string
}

export type Blocker = () => Promise<boolean>

const newSequence = () => Math.random().toString(36).slice(2)

export class HistoryGuard {
  private sequence: string
  private position: number
  private last: { address: string; state: EntryState }
  private blocker?: Blocker
  private asking = false
  private undoing = false
  private deferred?: () => void
  private expected?: number

  constructor(
    private readonly history: HistoryAdapter,
    private readonly onChange: () => void,
    private readonly isHeld: () => boolean = () => false,
  ) {
    const { kcSequence, kcPosition } = history.state()
    this.sequence = kcSequence ?? newSequence()
    this.position = history.index() ?? kcPosition ?? 0
    history.replace(this.stamped(history.state()))
    this.last = this.current()
  }

  /** It replaces any earlier blocker. Returns its remover. */
  block(blocker: Blocker): () => void {
    this.blocker = blocker
    return () => {
      if (this.blocker === blocker) this.blocker = undefined
    }
  }

  leave(action: () => void): void {
    if (this.asking || this.expected !== undefined) return
    if (this.blocker) void this.ask(this.blocker, action)
    else action()
  }

  /** By a button of the page. */
  back(): void {
    this.leave(() => this.move(-1))
  }

  visit(address: string, { replace, panel, detail, originSearch }: VisitOptions = {}): void {
    this.leave(() => {
      const left = this.history.state()
      const isOverList = detail && (!replace || left.kcDetailReturn)
      const state: EntryState = { ...(panel && { kcPanel: panel }), ...(isOverList && { kcDetailReturn: true }) }
      if (replace) this.history.replace(this.stamped(state), address)
      else {
        if (originSearch !== undefined) this.history.replace({ ...left, kcSearch: originSearch })
        this.position += 1
        this.history.push(this.stamped(state), address)
        // A full history drops its oldest entry, and the index stays.
        this.position = this.history.index() ?? this.position
      }
      this.accept()
    })
  }

  /** The browser has moved to another entry. */
  onPop(): void {
    const { kcSequence, kcPosition } = this.history.state()
    const target = this.history.index() ?? (kcSequence === this.sequence ? kcPosition : undefined)
    if (target === undefined) this.adoptStranger()
    else if (this.undoing && target === this.position) {
      const { deferred } = this
      this.undoing = false
      this.deferred = undefined
      deferred?.()
    } else if (target === this.expected || target === this.position || !(this.blocker || this.isHeld())) {
      this.expected = undefined
      this.position = target
      this.accept()
    } else {
      const delta = target - this.position
      this.undoing = true
      this.history.go(-delta)
      if (this.blocker) this.leave(() => this.move(delta))
    }
  }

  /** An entry without a number: nobody knows how far away it is, so the page that was left is pushed on top of it. */
  private adoptStranger(): void {
    this.sequence = newSequence()
    this.position = 0
    this.expected = undefined
    this.history.replace(this.stamped(this.history.state()))
    if (!this.blocker) {
      this.accept()
      return
    }
    this.position = 1
    this.history.push(this.stamped(this.last.state), this.last.address)
    this.last = this.current()
    this.leave(() => this.move(-1))
  }

  private async ask(blocker: Blocker, action: () => void): Promise<void> {
    this.asking = true
    const mayLeave = await blocker().catch(() => false)
    this.asking = false
    if (!mayLeave) return
    if (this.undoing) this.deferred = action
    else action()
  }

  private move(delta: number): void {
    this.expected = this.position + delta
    this.history.go(delta)
  }

  private accept(): void {
    this.last = this.current()
    this.onChange()
  }

  private current() {
    return { address: this.history.address(), state: this.history.state() }
  }

  private stamped(state: EntryState): EntryState {
    return { ...state, kcPosition: this.position, kcSequence: this.sequence }
  }
}
