import { hasIdShape, type IdKind } from '@/app/garden/device-id';
import { Lan } from '@/services/texts';

/** What is wrong with the text in the field of an ID; undefined if it looks right. */
export function idProblem(typed: string, kind: IdKind): string | undefined {
  const id = typed.trim();
  if (!id) return Lan.isRequired;
  if (hasIdShape(id)) return undefined;
  return kind === 'gateway' ? Lan.invalidGId : Lan.invalidTId;
}
