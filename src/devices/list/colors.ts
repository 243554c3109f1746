/** Red, green and blue of the colours that tell devices apart. */
const palette = [
  [3, 168, 244],
  [7, 143, 7],
  [233, 30, 125],
  [240, 131, 7],
  [39, 95, 122],
  [181, 164, 13],
  [101, 28, 230],
  [105, 65, 51],
  [175, 23, 142],
  [4, 186, 210],
  [255, 0, 0],
  [20, 212, 26],
  [63, 81, 181],
  [255, 152, 0],
  [57, 60, 92],
  [230, 70, 63],
  [63, 80, 230],
  [254, 38, 230],
  [38, 204, 239],
  [38, 120, 8],
  [38, 58, 141],
  [140, 38, 46],
  [8, 137, 120],
  [168, 138, 99],
  [52, 106, 99],
  [38, 95, 140],
  [75, 30, 113],
  [113, 104, 30],
  [210, 4, 43],
  [34, 115, 252],
];

/** The entries of the palette that are dark enough for a white name. On the others the name is black. */
const darkEntries = new Set([4, 6, 7, 8, 12, 14, 20, 21, 25, 26, 28]);

/** The colour of the device at each position. After the last entry, `deviceStyle` and `solidColor` begin anew. */
export const deviceColors: readonly string[] = Array.from(
  { length: 64 },
  (_, entry) => `rgba(${palette[entry % palette.length].join(', ')}, 0.85)`,
);

/** The colour of a device as it looks over white, for drawings on any ground. */
export const solidColor = (entry: number): string =>
  `rgb(${palette[(entry % deviceColors.length) % palette.length].map((part) => Math.round(part * 0.85 + 255 * 0.15)).join(', ')})`;

/** What a widget in a device's colour binds as its style. The colour lies over white in both appearances. */
export function deviceStyle(entry: number): { background: string; color: string } {
  const color = deviceColors[entry % deviceColors.length];
  return {
    background: `linear-gradient(${color}, ${color}) #fff`,
    color: darkEntries.has((entry % deviceColors.length) % palette.length) ? '#fff' : '#000',
  };
}
