import type { AdvFlowSettings } from '@/protocol/records';
import type { Lan } from '@/services/texts';

type Field = keyof AdvFlowSettings;
export type RuleFlag = { [Name in Field]-?: boolean extends AdvFlowSettings[Name] ? Name : never }[Field];
export type RuleAmount = Exclude<Field, RuleFlag>;

/** A threshold, and what happens when the water crosses it. */
export interface FlowRule {
  threshold: { minutes: RuleAmount; seconds: RuleAmount } | { volume: RuleAmount };
  /** Push notification, e-mail, and shut-off where water still flows by then. */
  actions: readonly RuleFlag[];
  /** A shut-off that nobody can choose, but that a record may hold. */
  unseen?: RuleFlag;
  /** The sentence around the threshold. */
  texts: readonly [before: keyof typeof Lan, after: keyof typeof Lan];
}

/** The rules as the user reads them, and in the order in which they are checked. */
export const scenarios: { title: keyof typeof Lan; rules: FlowRule[] }[] = [
  {
    title: 'adv9',
    rules: [
      { threshold: { minutes: 'sdm', seconds: 'sds' }, actions: ['sdp', 'sde', 'sdo'], texts: ['adv10', 'adv11'] },
    ],
  },
  {
    title: 'adv15',
    rules: [
      { threshold: { minutes: 'adm', seconds: 'ads' }, actions: ['adp', 'ade', 'ado'], texts: ['adv16', 'adv17a'] },
      {
        threshold: { minutes: 'adm2', seconds: 'ads2' },
        actions: ['adp2', 'ade2'],
        unseen: 'ado2',
        texts: ['adv18', 'adv17b'],
      },
    ],
  },
  {
    title: 'adv19',
    rules: [{ threshold: { volume: 'sva' }, actions: ['svp', 'sve', 'svo'], texts: ['adv20', 'adv17c'] }],
  },
  {
    title: 'adv21',
    rules: [
      { threshold: { volume: 'ava' }, actions: ['avp', 'ave', 'avo'], texts: ['adv22', 'adv17d'] },
      { threshold: { volume: 'ava2' }, actions: ['avp2', 'ave2'], unseen: 'avo2', texts: ['adv23', 'adv17e'] },
    ],
  },
];

/** Whether anything happens when a rule is broken; only then its threshold matters. */
export const isRuleInForce = ({ actions, unseen }: FlowRule, settings: Partial<Record<RuleFlag, boolean>>): boolean =>
  [...actions, unseen].some((flag) => flag && settings[flag]);
