import type { Reply } from '@/protocol/messages';

/** Why the server refused, for the texts that end in "Error code: ". */
export const errorCode = ({ result, errMsg }: Reply): string => [result, errMsg].filter(Boolean).join('. ');
