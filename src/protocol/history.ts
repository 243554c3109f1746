/** A past watering, or one that was skipped. The server may send a record twice. */
export interface HistoryRecord {
  /** `macaddr` of the device. */
  mac: string;
  /** Date in the gateway's time as YYYYMMDD. */
  Y: number;
  /** End of a watering, planned start of a skipped one. */
  H: number;
  M: number;
  ss?: number;
  /** Minutes and further seconds; below 0 when skipped for rain. */
  D: number;
  S?: number;
  /** mL used. */
  vol?: number;
  /** 1 = skipped for cold. */
  st?: number;
  /** mm of rain, or °C, that led to the skip. */
  x?: number;
  /** Skipped for past rain, for forecast rain. */
  fl?: 'p' | 'f';
}

/** Flow rate in mL/min at the date and time `ct`; -1 = no data. */
export interface FlowRatePoint {
  ct: string;
  vel: number;
}

export interface ForecastDay {
  /** ISO text, UTC. */
  forecastStart: string;
  conditionCode: string;
  /** °C. */
  temperatureMin: number;
  temperatureMax: number;
  /** 0 to 1. */
  precipitationChance: number;
  precipitationType: string;
  /** mm. */
  precipitationAmount: number;
}

/** A push notification that was sent; date and time are the gateway's. */
export interface NotificationRecord {
  /**
   * Watering start, end; rain skip; gateway offline or online; device offline; battery; freeze warning; fault; button;
   * low-temperature skip; anti-freeze watering.
   */
  type: '1' | '2' | '3' | '4' | '5' | '6' | '7' | '8' | '9' | '10' | '11';
  Y: number;
  X: number;
  Z: number;
  H: number;
  M: number;
  head: string;
  cont: string;
}
