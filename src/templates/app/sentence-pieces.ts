/** Text, a stressed word, or the name of a field. */
export type SentencePiece<Field extends string> = string | { strong: string } | { field: Field };
