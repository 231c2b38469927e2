// The recent picture of a screen, and the picture on its clipboard.
import { conflict, Refusal } from '../../http/refusal'
import { type Call, inCompany } from '../../http/route'
import { now } from '../../time'
import { requireOnline, workplaceOf } from '../workplace'
import { controllerOf, desktopOf } from './control'
import { displayOf } from './displays'
import { service } from './service'

const THUMBNAIL_WIDTH = 960
const PNG_SIGNATURE = Buffer.from('89504e470d0a1a0a', 'hex')

const asImage = (bytes: Buffer, type: string, headers = {}) =>
  new Response(new Uint8Array(bytes), { headers: { 'content-type': type, 'cache-control': 'no-store', ...headers } })

async function controlledScreen(call: Call) {
  const workplace = workplaceOf(call)
  requireOnline(workplace)
  if (controllerOf(call, workplace) !== call.user.id) throw conflict('desktop_not_controlled_by_you')
  return (await displayOf(call, workplace)).screen
}

export const pictureRoutes = [
  inCompany.waiting(`GET ${service.base}/thumbnail`, async (call) => {
    const workplace = workplaceOf(call)
    if (workplace.computer.status === 'offline' || desktopOf(call, workplace).unused)
      throw conflict('The desktop is not in use', 'desktop_off')
    const display = await displayOf(call, workplace)
    const { appId } = workplace.right
    const maySee = () => !appId || display.showsOnly(appId)
    const picture = maySee() && (await display.screen.capture())
    if (!picture || !maySee()) throw conflict('There is no picture of the application yet', 'requested')
    const { default: sharp } = await import('sharp')
    const { pixels, width, height } = picture
    const rgb = await sharp(pixels, { raw: { width, height, channels: 4 } })
      .removeAlpha()
      .toBuffer()
    const small = sharp(rgb, { raw: { width, height, channels: 3 } }).resize(Math.min(width, THUMBNAIL_WIDTH))
    const headers = { 'x-captured-at': now(), 'access-control-expose-headers': 'x-captured-at' }
    return asImage(await small.jpeg({ quality: 85 }).toBuffer(), 'image/jpeg', headers)
  }),

  inCompany.waiting(`GET ${service.base}/clipboard/image`, async (call) => {
    const png = await (await controlledScreen(call)).readClipboardImage()
    return png ? asImage(png, 'image/png') : new Response(null, { status: 204 })
  }),

  inCompany.waiting(`POST ${service.base}/clipboard/image`, async (call) => {
    const screen = await controlledScreen(call)
    if (!call.bytes.subarray(0, PNG_SIGNATURE.length).equals(PNG_SIGNATURE)) throw new Refusal(415, 'Not a PNG')
    await screen.writeClipboardImage(call.bytes)
  }),
]
