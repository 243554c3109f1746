/* Icons that `ionicons` lacks, drawn in its manner. */

/** An icon of lines, for a field of 512 by 512. */
export const outline = (path: string) =>
  `data:image/svg+xml;utf8,<svg xmlns='http://www.w3.org/2000/svg' class='ionicon' viewBox='0 0 512 512'><path stroke-linecap='round' stroke-linejoin='round' d='${path}' class='ionicon-fill-none ionicon-stroke-width'/></svg>`;

/** A clock that runs backwards. */
export const historyOutline = outline('M68 92v92h92M76 180a192 192 0 11-12 76M256 150v112l76 44');

/** A flow meter that is not connected. */
export const flowMeterOffOutline = outline(
  'M400 320c0 88.4-55.6 144-144 144s-144-55.6-144-144c0-45 22-98 50-147M208 102c26-36 48-54 48-54s106 96 138 196M80 80l352 352',
);
