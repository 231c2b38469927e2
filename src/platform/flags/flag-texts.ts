import { type DerivedFlag, FlagLabels, type SwitchedFlag } from '@/core/rules/company/flags'
import { labelIn } from '../shared/labels'

export const FlagDescriptions: Record<SwitchedFlag, string> = {
  kovra_addressed_wake_fallback: '点名唤醒失败时的兜底重投。群聊唤醒成本尚未回归测量，对外开启前先确认，默认不开。',
  kovra_test_data_cleanup:
    '仅平台管理员可用：登记固定内部测试项目和测试员工，预览并备份后清理明确勾选的已结束测试数据。保留员工、配置、知识、费用及企业系统写入和防重凭证；有引用的数据保留。只用于内部测试项目，须在本企业显式开启，默认不开，不接受全局默认开启。不随交付方案开关。',
  kovra_self_serve_agents:
    '负责人和管理员只填名字与岗位说明即可自建员工。员工使用平台默认能力与模型，有托管席位时放在托管电脑上，否则放在最早配对的电脑上；合同要有空余的员工席位和平台模型席位。默认不开。',
  kovra_self_serve_computer_choice:
    '企业可以为自建员工选择和更换自己的电脑。记忆与工作目录不随之迁移。需先开启「企业自建员工」。默认不开。',
  kovra_computer_migration:
    '换电脑时把员工的记忆与工作文件一并搬到新电脑（加密暂存，搬完即删）。需要两台电脑的运行环境都已升级。',
  kovra_direct_connectors:
    '平台可把企业连接直接绑定给声明了资格的通用员工。只读之外的工具都要审批：普通写入由带教人或管理员批准，资金与权限类只由管理员批准。企业有生效的连接时才起作用。默认不开。',
  kovra_handoff_requests:
    '负责人和管理员可指定成员在私聊卡片里录入或更换连接凭据。能测试的系统先测试，通过后才替换旧凭据。默认不开。',
  kovra_sandbox_egress_gate:
    '开放只能访问本服务与域名解析的沙箱出站档位。该档位强制关闭浏览器、网页搜索与电脑操作，只适用于使用平台模型的 TVH 员工。默认不开。',
  kovra_text_originals: '成员发的纯文字消息可作为工作项的原件。最多 4000 字，须由发送人确认。默认不开。',
  kovra_knowledge_auto_document: '全企业范围的文字知识发布后，自动生成同名文档作为来源。默认不开。',
  kovra_connector_guarded_write:
    '开放企业系统里经审核的草稿保存工具。每个字段版本都由人确认，服务端负责防重。默认不开。',
  kovra_connector_guarded_write_computer:
    '受审草稿改由连接所在的员工电脑发出。防重记录仍留在平台。需同时开启「确认后保存企业系统草稿」「企业系统在员工电脑上执行」。默认不开。',
  kovra_connector_plain_http:
    '企业系统连接可以使用不加密的 HTTP 公网地址。企业会看到「未加密」提示，内网地址仍被拒绝。默认不开。',
  kovra_connector_computer:
    '企业系统连接在员工电脑上执行，用于只在客户内网可达的系统。不会在平台托管的机器上执行。默认不开。',
  kovra_vm_environments: '在企业的宿主电脑上为员工建立常驻虚拟机，每名员工一台。默认不开。',
  kovra_dedicated_computers: '把一台实体 Mac 专门分配给一名员工，并允许它操作桌面。默认不开。',
  kovra_multi_slot_desktop:
    '多名员工共用一台 Linux 主机，各有系统账号、虚拟桌面与浏览器登录。空闲的桌面会休眠。默认不开。',
  kovra_single_app_remote: '远程视图可以只显示一个正在运行的应用。查看期间临时调整窗口或屏幕大小。默认不开。',
  kovra_t3code_workspace: '通过可选的工作台组件，为每个工位提供结构化的 AI 编程会话。默认不开。',
  kovra_computer_files: '向员工电脑传输大文件，并开放工作区文件页。优先点对点直连，不通时走加密中转。默认不开。',
  kovra_macos_vms: '为员工建立 macOS 虚拟机。宿主须为 Apple 芯片，每台最多 2 个。需同时开启「员工虚拟机」。默认不开。',
  kovra_desktop_relay: '无法直连时，员工桌面画面改经服务器中转。默认不开。',
  kovra_attachment_wake_debounce:
    '只有附件、没有文字的消息等 10 秒再唤醒员工。同一人在同一对话里的新消息会接替它。默认不开。',
  kovra_work_replay: '经企业管理员许可，运营可以查看平台交付员工的运行过程。每次查看都记入审计。默认不开。',
  kovra_group_admin: '每个群有一位群主。群主、企业负责人和管理员可以移除成员、转让、归档与恢复群。默认不开。',
  kovra_memory_console: '在员工页查看和维护员工的记忆。可见范围跟随记忆的来源，操作记入审计。默认不开。',
  kovra_private_dm_memory: '私聊里关于本人的事实单独存入私密记忆。新开通的企业默认开，已有企业默认不开。',
  kovra_private_dm_sessions:
    '每个人与员工的私聊各用一个独立的引擎上下文。需同时开启「私聊私密记忆」。新开通的企业默认开，已有企业默认不开。',
  kovra_memory_tidy:
    '每轮结束后检查员工记忆，不调用模型。提示索引缺漏与失效的索引行，文件超过 4 KB 时提示，超过 16 KB 时强提示。默认不开。',
  kovra_live_call: '成员可以与员工一对一实时语音通话。默认不开。',
  kovra_requirements: '开放企业需求库，内容来自访谈、资料与人工编辑。需同时开启「与员工实时通话」。默认不开。',
  kovra_employee_learning:
    '自建员工被纠正后提出工作法修改，由负责人、管理员或带教人确认。员工不再直接改写技能。默认不开。',
  kovra_knowledge_chat_review: '在群聊或工作对话里提出的知识候选，会给在场的审阅人发一张审阅卡。默认不开。',
  kovra_live_call_billing:
    '通话每接通分钟 75 积分，录音转写每分钟 12 积分，都按秒折算。每家企业每月有 300 分钟免费访谈时长。需同时开启「与员工实时通话」。默认不开。',
  kovra_memory_tidy_turns:
    '员工空闲时以只读方式提出记忆整理建议。每名员工 24 小时内最多一次。需同时开启「员工记忆整理」。默认不开。',
  kovra_computer_offline_notice: '电脑离线 10 分钟后，用待办和手机推送提醒其上员工的负责人。默认不开。',
  kovra_native_fast_mode:
    '在员工编辑器里开放快速模式。只适用于使用客户自己账号的 Codex 与 Claude Code 员工。默认不开。',
  kovra_attachment_grants: '消息、邮件与附件链接刷新只接受在本企业上传的文件。默认不开。',
  kovra_attachment_localize: '员工电脑先把附件下载到员工目录再使用。单个 25 MB、合计 1 GB，24 小时后删除。默认不开。',
  kovra_phone:
    '员工通过专用电脑上的 USB 话机板拨打电话，按秒从钱包扣积分。紧急号码、国际号码与短号不能拨打。默认不开。',
  kovra_phone_use:
    '员工通过 USB 读取企业 iPhone 的屏幕并打开获授权的 App。只适用于 TVH 员工。员工能看到这些 App 里的全部内容，请只用企业专用的手机。',
  kovra_codex_desktop:
    '需同时开启「员工专用电脑」。允许 Codex 员工操作分配给自己的实体专用电脑。电脑完成桌面授权后，企业负责人、管理员和获授权成员可以按各自权限查看或接管。默认关闭。',
  kovra_wechat: '在 Mac 专用电脑与 macOS 虚拟机上开放微信能力。默认不开。',
  kovra_component_updates: '由平台为企业的电脑指定软件组件版本。空闲时安装，失败自动回滚。默认不开。',
  kovra_vm_admin_credentials:
    '为 Mac 虚拟机设置独立的管理员账号，密码加密保存。需同时开启「员工虚拟机」「macOS 虚拟机」。默认不开。',
  kovra_multi_engine: '员工只能使用 TVH 和平台为这家企业开通的引擎。新建企业默认开。',
  kovra_agent_document_scope: '员工只能读写公共文档、所在项目的文档、自己的文档与当前工作的文档。默认不开。',
  kovra_project_visibility: '项目可设为公开（默认）或受限。默认不开。',
  kovra_agent_chat_oversight: '负责人和管理员可以只读查看所有有数字员工参与的对话。每次查看都记入审计。默认不开。',
}

export const ContractDerivedFlagInfo: Record<DerivedFlag, { label: string; decidedBy: string }> = {
  kovra_managed_gateway: {
    label: '平台模型网关',
    decidedBy: '由合同决定：平台模型席位大于 0 时开，等于 0 或没有合同时关。',
  },
  kovra_knowledge_service: {
    label: '知识服务',
    decidedBy:
      '由知识库绑定决定：企业有可用的企业知识库绑定（在「知识库」里由平台开通）时开；绑定停用、出错或没有时关。',
  },
  kovra_connectors: {
    label: '企业连接',
    decidedBy: '由已建连接决定：企业有任何已建、未停用的连接（知识库连接也算）时开；一条都没有或都已停用时关。',
  },
  kovra_web_login: {
    label: '在消息里代员工登录网页',
    decidedBy:
      '由电脑形态决定：开了「员工虚拟机」「员工专用电脑」「Linux 多工位桌面」任一项时开（员工有桌面和浏览器才用得上登录卡片），都没开时关。',
  },
}

export const flagLabel = (key: string) => labelIn(FlagLabels, key)

export function firstSentence(text: string): string {
  const mark = text.search(/[。；]/)
  return mark > 0 ? text.slice(0, mark + 1) : text
}
