// The same viewer on a socket, and nothing else.
import RFB from '@novnc/novnc'

export async function showDesktop(call: (path: string, body: object) => Promise<{ path: string }>) {
  const { path } = await call('/kovra/desktops/pc-desk/sessions', { mode: 'control' })
  const host = document.body.appendChild(document.createElement('div'))
  host.style.cssText = 'position: fixed; top: 70px; left: 160px; width: 1120px; height: 700px'
  new RFB(host, `ws://${location.host}${path}`, { shared: true }).scaleViewport = true
}
