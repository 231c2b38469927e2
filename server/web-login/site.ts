// The site that stands in for the one in the employee's browser. It compares what is typed, and keeps none of it.
import { randomInt } from 'node:crypto'
import type { WebLoginField, WebLoginServerFrame } from '@/core/api/inbox/web-logins'
import { isOneOf, stringOrEmpty, type UnknownRecord } from '@/core/rules/values'
import { captchaPicture, qrPicture } from './pictures'
import type { LoginTexts } from './texts'

const WAYS = ['password', 'sms', 'qr'] as const
type Page = (typeof WAYS)[number] | 'captcha' | 'slider'

const digits = (count: number) => String(randomInt(10 ** (count - 1), 10 ** count))

export class ExampleSite {
  /** Counts the pages, so that a frame meant for an earlier one can be told apart. */
  step = 1
  private captcha = ''
  private code: string | null = null

  constructor(
    private readonly texts: LoginTexts,
    public page: Page,
  ) {}

  /** A captcha is new each time that it is drawn. */
  form(error?: string): WebLoginServerFrame {
    const { texts, page, step } = this
    if (page === 'captcha') this.captcha = digits(4)
    const others = isOneOf(WAYS, page) ? WAYS.filter((way) => way !== page) : []
    return {
      t: 'form',
      step,
      title: texts.headings[page],
      fields: this.fields(),
      error,
      switches: others.map((id) => ({ id, label: texts.ways[id] })),
      qr: page === 'qr' ? qrPicture() : undefined,
      sendCode: page === 'sms' ? texts.getCode : undefined,
    }
  }

  switchTo(way: unknown): void {
    if (isOneOf(WAYS, way) && isOneOf(WAYS, this.page)) this.turnTo(way)
  }

  /** Any password will do that doesn't begin with "wrong"; captcha and code must be the right ones. */
  fill(values: UnknownRecord): WebLoginServerFrame | 'signed in' {
    const typed = (id: string) => stringOrEmpty(values[id]).trim()
    switch (this.page) {
      case 'password':
        if (!typed('account') || !typed('password') || typed('password').startsWith('wrong')) {
          return this.form(this.texts.wrongPassword)
        }
        this.turnTo('captcha')
        return this.form()
      case 'captcha':
        return typed('captcha') === this.captcha ? 'signed in' : this.form(this.texts.wrongCaptcha)
      case 'sms':
        return typed('phone') && typed('code') === this.code ? 'signed in' : this.form(this.texts.wrongCode)
      default:
        return this.form()
    }
  }

  newCode(): string {
    this.code = digits(6)
    return this.code
  }

  private turnTo(page: Page): void {
    this.page = page
    this.step++
  }

  private fields(): WebLoginField[] {
    const { account, phone, captcha } = this.texts
    switch (this.page) {
      case 'password':
        return [
          { id: 'account', kind: 'text', label: account },
          { id: 'password', kind: 'password', label: '' },
        ]
      case 'sms':
        return [
          { id: 'phone', kind: 'text', label: phone },
          { id: 'code', kind: 'code', label: '' },
        ]
      case 'captcha':
        return [{ id: 'captcha', kind: 'captcha', label: captcha, image: captchaPicture(this.captcha) }]
      case 'slider':
        return [{ id: 'slider', kind: 'captcha', label: '' }]
      case 'qr':
        return []
    }
  }
}
