import type { GatewayRecord, RainUnit } from '@/protocol/records';
import { Lan } from '@/services/texts';

/** The unit in which a gateway counts rain. */
export const rainUnitOf = (gateway: GatewayRecord | undefined): RainUnit => (gateway?.rUnit === 'inch' ? 'inch' : 'mm');

/** The unit of rain in the user's language. */
export const rainUnitText = (gateway: GatewayRecord | undefined): string =>
  rainUnitOf(gateway) === 'inch' ? Lan.inch_ : Lan.mm_;
