import { sentence } from '@/app/values/sentence';
import type { Rule } from '@/history/weather/temperature-rules';
import { Lan, language } from '@/services/texts';
import type { SentencePiece } from '@/templates/app/sentence-pieces';

type Pieces = SentencePiece<'degrees' | 'percent'>[];

/** "If the highest temperature is over […], then increase the watering by […]." In Japanese the verbs come last. */
export function ruleSentence(rule: Rule): Pieces {
  const isOver = rule === 'tch' || rule === 'thisM';
  const comparison = { strong: isOver ? Lan.tc2 : Lan.tc6 };
  const change = { strong: isOver ? Lan.tc4 : Lan.tc7 };
  const [degrees, percent] = [{ field: 'degrees' as const }, { field: 'percent' as const }];
  const isJapanese = language.value === 'ja';
  const condition = isJapanese ? [degrees, comparison] : [comparison, degrees];
  const comma = isJapanese ? [] : [language.value === 'zh-Hans' ? '，' : ','];
  const changes = isJapanese
    ? [percent, change, Lan.tc5]
    : [change, Lan.tc5, percent, language.value === 'zh-Hans' ? '。' : '.'];
  const endings: Record<Rule, Pieces> = {
    tch: [...comma, Lan.tc3, ...changes],
    tcl: [...comma, Lan.tc3, ...changes],
    thisM: [Lan.tc10],
    tls: [Lan.tc9],
    tlsM: [...comma, Lan.tc9b],
  };
  return [rule === 'tls' ? Lan.tc8 : Lan.tc1, ...condition, ...endings[rule]].filter((piece) => piece !== '');
}

/** What is read out for a rule, or for one of its fields: the words before it. */
export function spokenName(rule: Rule, field?: 'degrees' | 'percent'): string {
  const pieces = ruleSentence(rule);
  const positionOf = (name: string) =>
    pieces.findIndex((piece) => typeof piece === 'object' && 'field' in piece && piece.field === name);
  const fieldPieces = pieces.slice(field === 'percent' ? positionOf('degrees') : 0, field && positionOf(field));
  return sentence(
    ...fieldPieces.flatMap((piece) => (typeof piece === 'string' ? piece : 'strong' in piece ? piece.strong : [])),
  );
}
