import aa from './product/aa'
import act from './product/act'
import adm from './product/adm'
import agentEditor from './product/agent-editor'
import aiSession from './product/ai-session'
import aiWorkspace from './product/ai-workspace'
import answer from './product/answer'
import ap from './product/ap'
import as from './product/as'
import askText from './product/ask-text'
import assign from './product/assign'
import avatar from './product/avatar'
import bdg from './product/bdg'
import billing from './product/billing'
import board from './product/board'
import brand from './product/brand'
import calendarCard from './product/calendar-card'
import calendarNotice from './product/calendar-notice'
import calendarStatus from './product/calendar-status'
import chat from './product/chat'
import chatp from './product/chatp'
import client from './product/client'
import cm from './product/cm'
import common from './product/common'
import company from './product/company'
import computer from './product/computer'
import computerSays from './product/computer-says'
import computerUse from './product/computer-use'
import conn from './product/conn'
import dash from './product/dash'
import desktop from './product/desktop'
import dk from './product/dk'
import dm from './product/dm'
import docPerm from './product/doc-perm'
import docProj from './product/doc-proj'
import egress from './product/egress'
import email from './product/email'
import emp from './product/emp'
import engineFailure from './product/engine-failure'
import files from './product/files'
import fp from './product/fp'
import grants from './product/grants'
import grp from './product/grp'
import handoff from './product/handoff'
import header from './product/header'
import host from './product/host'
import identity from './product/identity'
import join from './product/join'
import kn from './product/kn'
import kr from './product/kr'
import live from './product/live'
import liveInterview from './product/live-interview'
import liveRequirements from './product/live-requirements'
import loading from './product/loading'
import me from './product/me'
import mem from './product/mem'
import message from './product/message'
import metered from './product/metered'
import mobileMe from './product/mobile-me'
import msgview from './product/msgview'
import nav from './product/nav'
import opsAccess from './product/ops-access'
import opsAccounts from './product/ops-accounts'
import org from './product/org'
import padm from './product/padm'
import pairing from './product/pairing'
import presence from './product/presence'
import privacy from './product/privacy'
import proj from './product/proj'
import purpose from './product/purpose'
import rel from './product/rel'
import role from './product/role'
import rt from './product/rt'
import seat from './product/seat'
import sess from './product/sess'
import setup from './product/setup'
import shell from './product/shell'
import ship from './product/ship'
import ssh from './product/ssh'
import status from './product/status'
import systemRow from './product/system-row'
import terminal from './product/terminal'
import time from './product/time'
import toast from './product/toast'
import todo from './product/todo'
import tool from './product/tool'
import upload from './product/upload'
import upstream from './product/upstream'
import user from './product/user'
import wallet from './product/wallet'
import walletNotice from './product/wallet-notice'
import webLogin from './product/web-login'
import wi from './product/wi'
import widgets from './product/widgets'
import wm from './product/wm'
import work from './product/work'

export const ExtendedCatalog = {
  ...aa,
  ...act,
  ...adm,
  ...agentEditor,
  ...aiSession,
  ...aiWorkspace,
  ...answer,
  ...ap,
  ...as,
  ...askText,
  ...assign,
  ...avatar,
  ...bdg,
  ...billing,
  ...board,
  ...brand,
  ...calendarCard,
  ...calendarNotice,
  ...calendarStatus,
  ...chat,
  ...chatp,
  ...client,
  ...cm,
  ...common,
  ...company,
  ...computer,
  ...computerSays,
  ...computerUse,
  ...conn,
  ...dash,
  ...desktop,
  ...dk,
  ...dm,
  ...docPerm,
  ...docProj,
  ...egress,
  ...email,
  ...emp,
  ...engineFailure,
  ...files,
  ...fp,
  ...grants,
  ...grp,
  ...handoff,
  ...header,
  ...host,
  ...identity,
  ...join,
  ...kn,
  ...kr,
  ...live,
  ...liveInterview,
  ...liveRequirements,
  ...loading,
  ...me,
  ...mem,
  ...message,
  ...metered,
  ...mobileMe,
  ...msgview,
  ...nav,
  ...opsAccess,
  ...opsAccounts,
  ...org,
  ...padm,
  ...pairing,
  ...presence,
  ...privacy,
  ...proj,
  ...purpose,
  ...rel,
  ...role,
  ...rt,
  ...seat,
  ...sess,
  ...setup,
  ...shell,
  ...ship,
  ...ssh,
  ...status,
  ...systemRow,
  ...terminal,
  ...time,
  ...toast,
  ...todo,
  ...tool,
  ...upload,
  ...upstream,
  ...user,
  ...wallet,
  ...walletNotice,
  ...webLogin,
  ...wi,
  ...widgets,
  ...wm,
  ...work,
}
