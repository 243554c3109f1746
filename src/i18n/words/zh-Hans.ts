import type { WordTable } from './en';

export default {
  // Icon buttons
  back: '返回',
  settings: '设置',
  signOut: '退出登录',
  showPassword: '显示密码',
  torchOn: '打开手电筒',
  torchOff: '关闭手电筒',
  close: '关闭',
  loading: '正在加载',

  // Answers of the server
  otherValues: '服务器保存的值与发送的值不同，请检查。',

  // Interval plans
  wateringDaily: '每天进行浇水',
  wateringEveryDays: '每{days}天进行浇水',
  nextWateringToday: '下一次浇水将发生在今天',
  nextWateringTomorrow: '下一次浇水将发生在明天',
  nextWateringInDays: '下一次浇水将发生在{days}天后',

  // Device list
  gatewayDetails: 'Gateway详情',
  more: '更多',
  showAllDevices: '显示所有设备',
  showOneDevice: '逐个显示设备',
  flowMeterOff: '流量计未连接',
  help: '帮助',
  shop: '商店',
  writeReview: '撰写评论',
  contact: '联系我们',
  notifications: '通知',
  deviceGone: '此设备已不再连接到您的任何Gateway。',

  // Details, notifications, pictures
  socialPage: '{companyName}@Facebook',
  news: '最新消息',
  reverseOrder: '反转顺序',
  deleteNotifications: '删除通知',
  gatewayGone: '此Gateway已不属于该账户。',
  modeActive: '已启用',
  modePaused: '已暂停',
  masterValve: '主阀门',
  zoneValves: '子阀门',

  // Contractors, sign-out
  callingCode: '国家代码',
  noClientPassword: '此App没有客户账户的初始密码，因此无法创建客户账户。请联系我们。',
  passwordStays: '无法从此手机中删除密码。下次可能会自动登录。',

  // Settings
  removeNamed: '移除{name}',
  removesWithPlans: '以下各项及其所有浇水计划将被移除：{names}',
  powerOffDevices: '请关闭浇水设备的电源，否则它们会继续浇水。',
  keepPlans: '如需保留浇水计划，请改为转移到另一个Gateway。',
  keepPlansLater: '如需保留浇水计划，请先将另一个Gateway添加到此账户，再转移到该Gateway。',
  masterValveFirst: 'Gateway离线时无法更改此列表：请先转移或移除主阀门。',
  contactsStay: '{gateway}的故障告警邮件不会发送给{names}。请检查该Gateway的“{page}”。',
  contactRemains: '{name}仍会收到{gateways}的故障告警邮件。请检查相应Gateway的“{page}”。',
  sharesNothing: '已没有与以下受邀人共享的Gateway：{names}。请在“{page}”中选择。',
  showNamed: '重新显示{name}',

  // Instant watering
  noBatchDevice: '目前没有可参与的设备。设备须已连接、未隐藏且不是主阀门。',
  leftOutOfBatch: '从此页面启动时不包括以下设备：{names}。设备须已连接、未隐藏且不是主阀门。',
  lastStartGoesOn: '以下设备上次开始的浇水尚未结束：{names}。是否在开始新的浇水之前将其停止？',
  sharedSettings: '这些设置也适用于编号相同的快捷方式：{names}。',
  clockUnknown: '尚未获取此Gateway的当地时间。请稍后再试。',
  addRun: '添加一次浇水',
  removeRun: '移除最后一次浇水',

  // Order, radio
  moveUp: '将{name}上移',
  moveDown: '将{name}下移',
  noStopMeanwhile: '在找到新信道之前，无法停止以下设备：{names}',
  txPowerNew: '新的Tx功率值',
  txPowerRange: 'Tx功率值是13（最小）到21（最大）之间的整数。',
  txPowerNow: '当前Tx功率值为{txp}。',

  // Watering history
  lowTempSkip: '低温跳过浇水',
  savedNotSent: '文件已保存，但无法打开邮件应用。',

  // Flow monitoring
  flowAxis: '流速',
  timeAxis: '时间',
  startDelay: '检测延迟',
  flowSegment: '阶段',
  wateringCycle: '整个浇水过程',
  volumesInNewUnit: '请检查“{page}”页面上的水量：数值没有变，但单位已更改。',
  flowUnwatched: '解除此告警之前，新的浇水不会被监控。',
  dismissFirst: '请先解除此设备的告警。操作已中止。',
  priceInNewUnit: '请检查水价：数值没有变，但单位已更改。',
  changesAccountOf: '此操作会影响{name}的账户。',

  // Weather
  rainHoursForAll: '小时数适用于该Gateway的所有设备。',
  sunny: '晴',
  partlyCloudy: '局部多云',
  cloudy: '多云',
  fog: '雾或霾',
  wind: '大风',
  storm: '风暴',
  thunderstorm: '雷雨',
  rain: '雨',
  snow: '雪',
  sleet: '雨夹雪',
  hail: '冰雹',
  heat: '炎热',

  // Anti-freeze protection
  preview: '预览',
  longerFlushes: '温度越低，冲水越久',

  // Adjusted and copied plans
  shorter: '缩短',
  longer: '延长',
  withoutAdjustment: '恢复为调整前的时长',
  otherPlanActive: '在此期间已启用了另一个浇水计划。',
  planGone: '此浇水计划已被删除。',
  planChanged: '此浇水计划在此期间已被修改。',
  adjustActivates: '如需调整此浇水计划，必须启用它。',
  settingsCopied: '雨天、温度和自动关水的设置也会一并复制。',

  // Direct access on the home network
  emailChaOk: '您的电子邮箱地址已更改。',
  wdi: '浇水历史记录的显示方式已更改。',
  gotoas: '无法打开应用商店。请自行前往商店查找更新。',
  gatewaySilent: 'Gateway在家庭网络中没有响应。请确认Gateway已通电，且手机与Gateway在同一网络中。',
  upgradeUnderWay: '有Gateway正在升级，请等待升级完成。',
  mUpdated: '{plan}已启用。',
  mUpdateda: '{plan}已修改并启用。',
  wateringEven: '偶数日浇水计划已启用。',
  wateringOdd: '奇数日浇水计划已启用。',
  rhythmFrom: '从{date}起，{rhythm}。',
  thisMonthOnly: 'Gateway只收到了本月的计划。其他月份不会被保存，请在各月开始时重新输入。',
  wholeMinutesOnly: '该计划按水量或精确到秒浇水。在家庭网络中Gateway只接受整分钟，因此只能通过云端修改和发送该计划。',
  pauseWatering2: '如需停止，请在即刻浇水中关闭开关并启用。',
  planIsOff: '该设备的浇水计划现已停用。如需再次使用，请重新启用；Gateway未连接到云端时，请重新输入该计划。',
  planMayBeOff:
    '如果该设备原有浇水计划，该计划现已停用。如需再次使用，请重新启用；Gateway未连接到云端时，请重新输入该计划。',
  delTimerOk: '浇水计划已从您的Gateway中删除。',
  doBack: '结束后返回浇水计划（在家庭网络中启动时，计划仍会从Gateway中清除）',
  pausePre: '您确定要暂停所有设备吗？',
  pausePre2: '您确定要暂停该设备吗？',
  pausedAll: '所有设备的浇水计划已暂停。',
  pausedOne: '该设备的浇水计划已暂停。',
  goOnWatering: '以下设备无法在此暂停，将继续浇水：{names}。',
  pausedOthers: '其他设备均已暂停。',
  stayPaused: '以下设备无法在此恢复，将保持暂停：{names}。',
  resumedOthers: '其他设备均已恢复。',
  resumedAll: '所有设备的浇水计划已恢复。',
  resumedOne: '该设备的浇水计划已恢复。',
} satisfies WordTable;
