import { hasIdShape, type IdKind } from '@/app/garden/device-id';
import { Lan } from '@/services/texts';

/** What the field of an ID says about the text in it; nothing of one that looks right. */
export function idProblem(typed: string, kind: IdKind): string | undefined {
  const id = typed.trim();
  if (!id) return Lan.isRequired;
  if (hasIdShape(id)) return undefined;
  return kind === 'gateway' ? Lan.invalidGId : Lan.invalidTId;
}
