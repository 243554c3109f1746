import { isBetween } from '@/app/input/ask-for-number';
import { shownDegrees, storedDegrees, type Scale } from '@/app/values/degrees';
import { roundToHundredths } from '@/app/values/rounding';
import type { RainAndTemperature } from '@/protocol/records';

/** What the temperature does to waterings: the switches of its rules, their thresholds and percents. */
export type TemperatureSettings = Omit<RainAndTemperature, 'wc' | 'rainP' | 'rainF'>;

/** More water, rain skips ignored, less water, skipped for a cold start, skipped on a cold day. */
export type Rule = 'tch' | 'thisM' | 'tcl' | 'tls' | 'tlsM';
export type ThresholdField = 'tchth' | 'thisthM' | 'tclth' | 'tlsth' | 'tlsthM';
export type Percent = 'tchp' | 'tclp';

/** The rules as a form has them: degrees of the user's scale, whole percents, `null` for an empty field. */
export type TypedRules = Record<Rule, boolean> & Record<ThresholdField | Percent, number | null>;

export const thresholdOf = {
  tch: 'tchth',
  thisM: 'thisthM',
  tcl: 'tclth',
  tls: 'tlsth',
  tlsM: 'tlsthM',
} as const satisfies Record<Rule, ThresholdField>;

/** The scale in which each threshold is stored. */
const scales: Record<ThresholdField, Scale> = { tchth: 'F', tclth: 'F', thisthM: 'C', tlsth: 'C', tlsthM: 'C' };
const LEAST: Record<Scale, number> = { F: 0, C: -10 };
const MOST = 200;

export function typedRules(stored: Partial<TemperatureSettings>): TypedRules {
  const degrees = (name: ThresholdField) => (stored[name] == null ? null : shownDegrees(stored[name], scales[name]));
  const percent = (name: Percent) => (stored[name] == null ? null : Math.round(stored[name] * 100));
  return {
    tch: !!stored.tch,
    tchth: degrees('tchth'),
    tchp: percent('tchp'),
    tcl: !!stored.tcl,
    tclth: degrees('tclth'),
    tclp: percent('tclp'),
    tls: !!stored.tls,
    tlsth: degrees('tlsth'),
    tlsM: !!stored.tlsM,
    tlsthM: degrees('tlsthM'),
    thisM: !!stored.thisM,
    thisthM: degrees('thisthM'),
  };
}

/**
 * The rules as the server stores them. A value that the user hasn't changed stays exactly as it was: otherwise the
 * rounding errors of each saving would add up.
 */
export function storedRules(typed: TypedRules, before: Partial<TemperatureSettings>): TemperatureSettings {
  const shown = typedRules(before);
  const degrees = (name: ThresholdField) =>
    typed[name] === shown[name] ? before[name] : storedThreshold(typed[name], scales[name]);
  const share = (name: Percent) =>
    typed[name] === shown[name] || typed[name] === null
      ? before[name]
      : roundToHundredths(Math.round(typed[name]) / 100);
  return {
    tch: typed.tch,
    tchth: degrees('tchth'),
    tchp: share('tchp'),
    tcl: typed.tcl,
    tclth: degrees('tclth'),
    tclp: share('tclp'),
    tls: typed.tls,
    tlsth: degrees('tlsth'),
    tlsM: typed.tlsM,
    tlsthM: degrees('tlsthM'),
    thisM: typed.thisM,
    thisthM: degrees('thisthM'),
  };
}

type RuleFault = 'tcErr1' | 'tcErr2' | 'tcErr3' | 'tcErr4' | 'tcErr5';

/** What is wrong with those rules that are on, by the keys of the texts that tell it. */
export function ruleFaults(typed: TypedRules, rules: readonly Rule[]): Partial<Record<Rule, RuleFault>> {
  const on = rules.filter((rule) => typed[rule]);
  const isAtMost = (rule: Rule, other: Rule) =>
    on.includes(rule) && isBetween(typed[thresholdOf[rule]], -Infinity, typed[thresholdOf[other]] ?? -Infinity);
  const faultOf = (rule: Rule): RuleFault | undefined => {
    const isScaling = rule === 'tch' || rule === 'tcl';
    if (rule === 'tcl' && isAtMost('tch', 'tcl')) return 'tcErr3';
    if (rule === 'tls' || rule === 'tlsM') {
      if (isAtMost('tcl', rule)) return 'tcErr5';
      if (isAtMost('tch', rule)) return 'tcErr4';
    }
    const degrees = typed[thresholdOf[rule]];
    if (!isBetween(degrees, isScaling ? LEAST.F : LEAST.C, MOST) || (isScaling && !degrees)) return 'tcErr2';
    const isPercent = !isScaling || isBetween(typed[`${rule}p`], 1, rule === 'tch' ? 1000 : 99);
    return isPercent ? undefined : 'tcErr1';
  };
  return Object.fromEntries(on.map((rule) => [rule, faultOf(rule)]));
}

/** A threshold outside of the possible range is not stored. */
const storedThreshold = (typed: number | null, scale: Scale): number | undefined =>
  isBetween(typed, LEAST[scale], MOST) ? storedDegrees(typed!, scale) : undefined;
