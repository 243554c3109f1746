interface Shape {
  name: string;
  attributes: Record<string, string>;
}

/** What an icon of `ionicons`, the text of an SVG, is drawn of: the `svg` itself, and the shapes in it. */
export const drawingOf = (icon = ''): Shape[] =>
  [...icon.matchAll(/<(\w+)([^>]*)>/g)].map(([, name, text]) => ({ name, attributes: attributesIn(text) }));

const attributesIn = (text: string): Shape['attributes'] =>
  Object.fromEntries([...text.matchAll(/([\w:-]+)='([^']*)'/g)].map(([, name, value]) => [name, value]));
