import type { Topology } from './topology';

/** Where a node stands in an indented list: nothing can lie over its name. */
export interface NodeSpot {
  row: number;
  depth: number;
}

/** Each node on a row of its own, below the node that it is linked to. */
export function placeNodes({ nodes, links }: Topology): NodeSpot[] {
  const places: NodeSpot[] = [];
  let row = 0;
  const place = (index: number, depth: number) => {
    if (places[index]) return;
    places[index] = { row: row++, depth };
    for (const { child, parent } of links) if (parent === index) place(child, depth + 1);
  };
  place(0, 0);
  // Nodes without a way to the gateway stand at the end.
  nodes.forEach((_, index) => place(index, 1));
  return places;
}
