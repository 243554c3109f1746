interface Shape {
  name: string;
  attributes: Record<string, string>;
}

/** Each icon is read only once: a list shows the same few icons hundreds of times. */
const known = new Map<string, Shape[]>();

/** What an icon of `ionicons`, the text of an SVG, is drawn of: the `svg` itself, and the shapes in it. */
export function drawingOf(icon = ''): Shape[] {
  if (!known.has(icon)) known.set(icon, shapesIn(icon));
  return known.get(icon)!;
}

const shapesIn = (icon: string): Shape[] =>
  [...icon.matchAll(/<(\w+)([^>]*)>/g)].map(([, name, text]) => ({ name, attributes: attributesIn(text) }));

const attributesIn = (text: string): Shape['attributes'] =>
  Object.fromEntries([...text.matchAll(/([\w:-]+)='([^']*)'/g)].map(([, name, value]) => [name, value]));
