import adminPager from './base/admin-pager'
import adminobs from './base/adminobs'
import agent from './base/agent'
import auth from './base/auth'
import boards from './base/boards'
import cal from './base/cal'
import chat from './base/chat'
import combobox from './base/combobox'
import common from './base/common'
import company from './base/company'
import convene from './base/convene'
import convo from './base/convo'
import docEdit from './base/doc-edit'
import docs from './base/docs'
import download from './base/download'
import dtpicker from './base/dtpicker'
import email from './base/email'
import errorBoundary from './base/error-boundary'
import event from './base/event'
import group from './base/group'
import imageView from './base/image-view'
import info from './base/info'
import invite from './base/invite'
import inviteAccept from './base/invite-accept'
import magents from './base/magents'
import mapp from './base/mapp'
import mcal from './base/mcal'
import mclist from './base/mclist'
import me from './base/me'
import members from './base/members'
import mobchat from './base/mobchat'
import mobileMe from './base/mobile-me'
import moblib from './base/moblib'
import mpinfo from './base/mpinfo'
import msgview from './base/msgview'
import mwhisp from './base/mwhisp'
import nav from './base/nav'
import notif from './base/notif'
import obs from './base/obs'
import onboard from './base/onboard'
import peek from './base/peek'
import poll from './base/poll'
import pollBubble from './base/poll-bubble'
import project from './base/project'
import push from './base/push'
import runFailureKind from './base/run-failure-kind'
import scroll from './base/scroll'
import ship from './base/ship'
import thread from './base/thread'
import updater from './base/updater'
import users from './base/users'
import viewBoundary from './base/view-boundary'
import waitlist from './base/waitlist'
import web from './base/web'
import whisper from './base/whisper'
import whispers from './base/whispers'
import workspace from './base/workspace'

export const BaseCatalog = {
  ...adminPager,
  ...adminobs,
  ...agent,
  ...auth,
  ...boards,
  ...cal,
  ...chat,
  ...combobox,
  ...common,
  ...company,
  ...convene,
  ...convo,
  ...docEdit,
  ...docs,
  ...download,
  ...dtpicker,
  ...email,
  ...errorBoundary,
  ...event,
  ...group,
  ...imageView,
  ...info,
  ...invite,
  ...inviteAccept,
  ...magents,
  ...mapp,
  ...mcal,
  ...mclist,
  ...me,
  ...members,
  ...mobchat,
  ...mobileMe,
  ...moblib,
  ...mpinfo,
  ...msgview,
  ...mwhisp,
  ...nav,
  ...notif,
  ...obs,
  ...onboard,
  ...peek,
  ...poll,
  ...pollBubble,
  ...project,
  ...push,
  ...runFailureKind,
  ...scroll,
  ...ship,
  ...thread,
  ...updater,
  ...users,
  ...viewBoundary,
  ...waitlist,
  ...web,
  ...whisper,
  ...whispers,
  ...workspace,
}
