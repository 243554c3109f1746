import type { WordTable } from './en';

export default {
  // Icon buttons
  back: '戻る',
  settings: '設定',
  signOut: 'ログアウト',
  showPassword: 'パスワードを表示',
  torchOn: 'ライトをつける',
  torchOff: 'ライトを消す',
  close: '閉じる',
  loading: '読み込み中',

  // Answers of the server
  otherValues: 'サーバーには送信した値と異なる値が保存されています。内容をご確認ください。',

  // Interval plans
  wateringDaily: '毎日散水する',
  wateringEveryDays: '{days}日ごとに散水する',
  nextWateringToday: '次の潅水は今日行われます',
  nextWateringTomorrow: '次の潅水は明日行われます',
  nextWateringInDays: '次の潅水は{days}日後に行われます',

  // Device list
  gatewayDetails: 'Gatewayの詳細',
  more: 'その他',
  showAllDevices: 'すべてのデバイスを表示',
  showOneDevice: 'デバイスを1台ずつ表示',
  flowMeterOff: '流量計が接続されていません',
  help: 'ヘルプ',
  shop: 'ショップ',
  writeReview: 'レビューを書く',
  contact: 'お問い合わせ',
  notifications: '通知',
  deviceGone: 'このデバイスは、もうどのGatewayにも接続されていません。',

  // Details, notifications, pictures
  socialPage: '{companyName}@Facebook',
  news: 'お知らせ',
  reverseOrder: '順序を逆にする',
  deleteNotifications: '通知を削除',
  gatewayGone: 'このGatewayは、もうこのアカウントに登録されていません。',
  modeActive: '有効',
  modePaused: '一時停止中',
  masterValve: 'マスターバルブ',
  zoneValves: 'ゾーンバルブ',

  // Contractors, sign-out
  callingCode: '国番号',
  noClientPassword:
    '初期パスワードが設定されていないため、このアプリでは顧客アカウントを作成できません。お問い合わせください。',
  passwordStays: 'パスワードをこの端末から削除できませんでした。次回は自動的にログインする場合があります。',

  // Settings
  removeNamed: '{name}を削除',
  removesWithPlans: '散水計画ごと削除されます：{names}',
  powerOffDevices: '散水装置の電源を切ってください。切らないと、散水を続けます。',
  keepPlans: '散水計画を残すには、代わりに別のGatewayへの転送を選んでください。',
  keepPlansLater:
    '散水計画を残すには、先に別のGatewayをこのアカウントに追加してから、そのGatewayへの転送を選んでください。',
  masterValveFirst:
    'Gatewayがオフラインの間は、このリストを変更できません。先にマスターバルブを転送するか、削除してください。',
  contactsStay: '{gateway}の異常を知らせるメールは、{names}には届きません。{gateway}の「{page}」をご確認ください。',
  contactRemains:
    '{name}には、{gateways}の異常を知らせるメールが引き続き届きます。そのGatewayの「{page}」をご確認ください。',
  sharesNothing: '次のゲストと共有しているGatewayがなくなりました：{names}。「{page}」で選んでください。',
  showNamed: '{name}を再表示',

  // Instant watering
  noBatchDevice:
    '現在、対象にできるデバイスがありません。接続中で、非表示でもマスターバルブでもないデバイスが対象です。',
  leftOutOfBatch:
    'この画面から開始すると、次のデバイスは対象外になります：{names}。接続中で、非表示でもマスターバルブでもないデバイスが対象です。',
  lastStartGoesOn:
    '次のデバイスでは、前回開始した散水がまだ終わっていません：{names}。新しく開始する前に停止しますか？',
  sharedSettings: 'この設定は、同じ番号のショートカットにも適用されます：{names}。',
  clockUnknown: 'このGatewayの現地時間がまだ取得できていません。しばらくしてからもう一度お試しください。',
  addRun: '散水を追加',
  removeRun: '最後の散水を削除',

  // Order, radio
  moveUp: '{name}を上へ移動',
  moveDown: '{name}を下へ移動',
  noStopMeanwhile: '新しいチャンネルが見つかるまで、次のデバイスの散水は停止できません：{names}',
  txPowerNew: '新しいTx出力値',
  txPowerRange: 'Tx出力値は13（最小）から21（最大）までの整数です。',
  txPowerNow: '現在のTx出力値は{txp}です。',

  // Watering history
  lowTempSkip: '低温による散水スキップ',
  savedNotSent: 'ファイルは保存されましたが、メールアプリを開けませんでした。',

  // Flow monitoring
  flowAxis: '流量',
  timeAxis: '時間',
  startDelay: '検出の待ち時間',
  flowSegment: 'セグメント',
  wateringCycle: '散水サイクル',
  volumesInNewUnit: '「{page}」ページの水量をご確認ください。数値はそのままで、単位だけが新しくなりました。',
  flowUnwatched: 'この警告が解除されるまで、新しい散水は監視されません。',
  dismissFirst: '先に、このデバイスの警告を解除してください。操作を中止しました。',
  priceInNewUnit: '水道料金をご確認ください。数値はそのままで、単位だけが新しくなりました。',
  changesAccountOf: 'この操作は{name}さんのアカウントに反映されます。',

  // Weather
  rainHoursForAll: '時間数は、このGatewayのすべてのデバイスに適用されます。',
  sunny: '晴れ',
  partlyCloudy: '晴れ時々くもり',
  cloudy: 'くもり',
  fog: '霧やかすみ',
  wind: '強風',
  storm: '暴風',
  thunderstorm: '雷雨',
  rain: '雨',
  snow: '雪',
  sleet: 'みぞれ',
  hail: 'ひょう',
  heat: '猛暑',

  // Anti-freeze protection
  preview: 'プレビュー',
  longerFlushes: '気温が下がるほど長く排水',

  // Adjusted and copied plans
  shorter: '短くする',
  longer: '長くする',
  withoutAdjustment: '調整前の時間に戻す',
  otherPlanActive: 'その間に別の散水計画が有効になりました。',
  planGone: 'この散水計画はすでに削除されています。',
  planChanged: 'この散水計画はその間に変更されました。',
  adjustActivates: 'この散水計画を調整するには、起動する必要があります。',
  settingsCopied: '雨、気温、自動止水の設定もコピーされます。',

  // Direct access on the home network
  emailChaOk: 'メールアドレスを変更しました。',
  wdi: '散水履歴の表示を変更しました。',
  gotoas: 'アプリストアを開けませんでした。ストアで直接アップデートをお探しください。',
  gatewaySilent:
    'Gatewayがホームネットワーク上で応答しません。電源が入っていること、スマートフォンが同じネットワークに接続されていることを確認してください。',
  upgradeUnderWay: 'Gatewayをアップグレード中です。完了するまでお待ちください。',
  mUpdated: '{plan}を有効にしました。',
  mUpdateda: '{plan}を変更して有効にしました。',
  wateringEven: '偶数日の散水計画を有効にしました。',
  wateringOdd: '奇数日の散水計画を有効にしました。',
  rhythmFrom: '{date}から{rhythm}計画です。',
  thisMonthOnly:
    'Gatewayに送信されたのは今月分だけです。他の月は保存されません。その月になったら、もう一度入力してください。',
  wholeMinutesOnly:
    'この計画は水量または秒単位で散水します。ホームネットワークではGatewayは分単位の時間しか受け付けないため、この計画はクラウド経由でのみ変更・送信できます。',
  pauseWatering2: '停止するには、即時散水のスイッチをOFFにして起動してください。',
  planIsOff:
    'このデバイスの散水計画は無効になりました。もう一度使うには、計画を起動してください。Gatewayがクラウドに接続されていない間は、計画を入力し直してください。',
  planMayBeOff:
    'このデバイスに散水計画があった場合、その計画は無効になりました。もう一度使うには、計画を起動してください。Gatewayがクラウドに接続されていない間は、計画を入力し直してください。',
  delTimerOk: '散水計画をGatewayから削除しました。',
  doBack: '終了後に散水計画に戻る（ホームネットワークから開始すると、この設定に関係なく計画はGatewayから消去されます）',
  pausePre: 'すべてのデバイスを一時停止してもよろしいですか？',
  pausePre2: 'デバイスを一時停止してもよろしいですか？',
  pausedAll: 'すべてのデバイスの散水計画を一時停止しました。',
  pausedOne: 'デバイスの散水計画を一時停止しました。',
  goOnWatering: '次のデバイスはここから一時停止できないため、散水を続けます：{names}。',
  pausedOthers: 'その他のデバイスは一時停止しました。',
  stayPaused: '次のデバイスはここから再開できないため、一時停止したままです：{names}。',
  resumedOthers: 'その他のデバイスは再開しました。',
  resumedAll: 'すべてのデバイスの散水計画を再開しました。',
  resumedOne: 'デバイスの散水計画を再開しました。',
} satisfies WordTable;
