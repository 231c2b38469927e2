// Journeys need a Chromium, and fonts for Chinese and emoji: without them every text would be boxes of one width.
import { spawnSync } from 'node:child_process'
import { existsSync } from 'node:fs'
import { delimiter, join } from 'node:path'

const BROWSERS = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable']
const INSTALLED_APPS = [
  '/Applications/Chromium.app/Contents/MacOS/Chromium',
  '/Applications/Google Chrome.app/Contents/MacOS/Google Chrome',
  'C:\\Program Files\\Google\\Chrome\\Application\\chrome.exe',
]

const PACKAGE_MANAGERS = [
  {
    name: 'apt-get',
    refresh: ['update', '-qq'],
    install: ['install', '-y', '-qq', '--no-install-recommends'],
    xDesktop: ['tigervnc-standalone-server', 'xterm', 'xdotool', 'xclip'],
    fonts: ['fontconfig', 'fonts-liberation', 'fonts-noto-cjk', 'fonts-noto-color-emoji'],
  },
  {
    name: 'dnf',
    install: ['install', '-y'],
    xDesktop: ['tigervnc-server-minimal', 'xterm', 'xdotool', 'xclip'],
    fonts: ['fontconfig', 'google-noto-sans-cjk-fonts', 'google-noto-color-emoji-fonts'],
  },
  { name: 'apk', install: ['add', '--no-cache'], fonts: ['fontconfig', 'font-noto-cjk', 'font-noto-emoji'] },
  {
    name: 'pacman',
    install: ['-S', '--noconfirm', '--needed'],
    fonts: ['fontconfig', 'noto-fonts-cjk', 'noto-fonts-emoji'],
  },
]

const onPath = (name) =>
  (process.env.PATH ?? '')
    .split(delimiter)
    .map((folder) => join(folder, name))
    .find(existsSync)

/** @returns {string | undefined} */
export function findBrowser() {
  return process.env.CHROMIUM || BROWSERS.map(onPath).find(Boolean) || INSTALLED_APPS.find(existsSync)
}

function hasFonts() {
  const listed = (pattern) => Boolean(spawnSync('fc-list', [pattern], { encoding: 'utf8' }).stdout)
  return process.platform !== 'linux' || (listed(':lang=zh-cn') && listed(':charset=1f9e1'))
}

/** @param {(manager: object) => string[]} packagesOf */
function install(packagesOf) {
  const manager = PACKAGE_MANAGERS.find(({ name }) => onPath(name))
  const sudo = process.getuid?.() === 0 ? [] : ['sudo', '-n']
  if (!manager || (sudo.length && spawnSync('sudo', ['-n', 'true']).status !== 0)) return
  const packages = packagesOf(manager)
  console.log(`Installing ${packages.join(', ')}…`)
  for (const parameters of [manager.refresh, [...manager.install, ...packages]].filter(Boolean)) {
    const [command, ...rest] = [...sudo, 'env', 'DEBIAN_FRONTEND=noninteractive', manager.name, ...parameters]
    spawnSync(command, rest, { stdio: ['ignore', 'ignore', 'inherit'] })
  }
}

/** One journey types into a real X terminal. Without these programs it is skipped. */
export function tryToInstallXDesktop() {
  if (['Xvnc', 'xterm', 'xdotool', 'xclip'].every(onPath)) return
  install(({ xDesktop = ['tigervnc', 'xterm', 'xdotool', 'xclip'] }) => xDesktop)
}

export function ensureBrowser() {
  if (!findBrowser() || !hasFonts())
    install(({ fonts }) => [...(findBrowser() ? [] : ['chromium']), ...(hasFonts() ? [] : fonts)])
  const browser = findBrowser()
  if (!browser || !existsSync(browser)) {
    console.error(
      'Install Chromium with fonts for Chinese and emoji (Debian: chromium fonts-noto-cjk fonts-noto-color-emoji), or set CHROMIUM to its path.',
    )
    process.exit(1)
  }
  if (!hasFonts())
    console.warn(
      'Install fonts for Chinese and emoji (Debian: fonts-noto-cjk fonts-noto-color-emoji) to see pages as people do.',
    )
}
