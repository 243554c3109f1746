import type { Language } from '../src/protocol/languages.ts';

/** Why the app asks for the camera and for the phone's position, as an iPhone shows it beside the question. */
export const permissionTexts: Record<Language, { camera: string; location: string }> = {
  en: {
    camera: 'The camera reads the QR codes of your gateways and devices.',
    location: 'The position of your phone is read once, to find the time zone and the local weather of your gateway.',
  },
  de: {
    camera: 'Die Kamera liest die QR-Codes Ihrer Gateways und Geräte.',
    location:
      'Der Standort Ihres Telefons wird einmal abgefragt, um die Zeitzone und das Wetter am Ort Ihres Gateways zu bestimmen.',
  },
  fr: {
    camera: 'L’appareil photo lit les codes QR de vos Gateways et de vos appareils.',
    location:
      'La position de votre téléphone est relevée une seule fois, pour déterminer le fuseau horaire et la météo locale de votre Gateway.',
  },
  es: {
    camera: 'La cámara lee los códigos QR de sus Gateways y dispositivos.',
    location:
      'La ubicación de su teléfono se consulta una sola vez, para determinar la zona horaria y el clima local de su Gateway.',
  },
  it: {
    camera: 'La fotocamera legge i codici QR dei tuoi Gateway e dispositivi.',
    location:
      'La posizione del tuo telefono viene rilevata una sola volta, per determinare il fuso orario e il meteo locale del tuo Gateway.',
  },
  ja: {
    camera: 'カメラでGatewayとデバイスのQRコードを読み取ります。',
    location: 'Gatewayのタイムゾーンと天気を調べるために、スマートフォンの位置情報を一度だけ取得します。',
  },
  'zh-Hans': {
    camera: '相机用于扫描您的Gateway和设备的二维码。',
    location: '您手机的位置只会读取一次，用于确定您的Gateway所在的时区和天气。',
  },
};
