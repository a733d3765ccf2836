interface Size {
  readonly width: number;
  readonly height: number;
}

/** `x` and `y` are those of the top left corner. */
interface Box extends Size {
  readonly x: number;
  readonly y: number;
}

interface Spread {
  readonly places: readonly Box[];
  /** As given, unless the tags need more. */
  readonly height: number;
}

const gap = 6;
const rowStep = 4;

/** Puts tags on rings around the middle, and those that would cover another one as near to their rings as they fit. */
export function spreadTags(sizes: readonly Size[], { width, height }: Size): Spread {
  const places: Box[] = [];
  const placed: Box[] = [];
  let room = height;
  // The largest first, because small ones still find a place between the others.
  for (const index of [...sizes.keys()].sort((a, b) => areaOf(sizes[b]!) - areaOf(sizes[a]!))) {
    const size = sizes[index]!;
    const ring = placeOnRing(index, sizes.length);
    const wanted = {
      x: ((1 + ring.x) * width - size.width) / 2,
      y: ((1 + ring.y) * height - size.height) / 2,
    };
    const find = () => nearestFree(size, wanted, placed, { width, height: room });
    let place = find();
    for (; !place; place = find()) room += size.height + gap;
    placed.push(place);
    places[index] = place;
  }
  return { places, height: room };
}

const areaOf = ({ width, height }: Size) => width * height;

/** Searches row by row, from the wanted one outwards. */
function nearestFree(size: Size, wanted: { x: number; y: number }, placed: readonly Box[], room: Size): Box | null {
  const most = { x: Math.max(0, room.width - size.width), y: room.height - size.height };
  let best: Box | null = null;
  let least = Number.POSITIVE_INFINITY;
  for (let away = 0; away < Math.min(least, room.height); away += rowStep) {
    for (const y of [wanted.y - away, wanted.y + away]) {
      if (y < 0 || y > most.y) continue;
      const beside = placed.filter((box) => box.y - gap < y + size.height && y < box.y + box.height + gap);
      const isFree = (x: number) =>
        beside.every((box) => x + size.width + gap <= box.x || box.x + box.width + gap <= x);
      const edges = beside.flatMap((box) => [box.x - gap - size.width, box.x + box.width + gap]);
      for (const x of [Math.max(0, Math.min(wanted.x, most.x)), ...edges]) {
        const distance = Math.hypot(x - wanted.x, away);
        if (distance >= least || x < 0 || x > most.x || !isFree(x)) continue;
        best = { ...size, x, y };
        least = distance;
      }
    }
  }
  return best;
}

/** On one of three rings, between -1 and 1 each way. */
function placeOnRing(index: number, count: number): { x: number; y: number } {
  const radius = 0.25 + 0.3 * (index % 3);
  const angle = (index / count) * 2 * Math.PI;
  return { x: radius * Math.cos(angle), y: radius * Math.sin(angle) };
}
