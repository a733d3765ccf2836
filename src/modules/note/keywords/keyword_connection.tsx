const width = 44;
const height = 40;

/** The link between the two keywords of a pair, in the surrounding colour: the stronger, the thicker and the livelier. */
export function KeywordConnection({ strength }: { strength: number }) {
  const middle = height / 2;
  const swing = height * 0.2 * strength;
  const curve = `C ${width * 0.3} ${middle - swing}, ${width * 0.7} ${middle + swing}, ${width} ${middle}`;
  return (
    <svg viewBox={`0 0 ${width} ${height}`} width={width} height={height} overflow="visible" aria-hidden="true">
      <path
        d={`M 0 ${middle} ${curve}`}
        fill="none"
        stroke="currentColor"
        strokeOpacity={0.7}
        strokeWidth={2 * strength + 2}
        strokeLinecap="round"
      />
      {dots(strength).map(([x, y]) => (
        <circle key={x} cx={width * x} cy={middle + swing * y} r={strength + 2} fill="currentColor" />
      ))}
    </svg>
  );
}

/** Each as a part of the width and of the swing. */
function dots(strength: number): [x: number, y: number][] {
  const count = strength > 0.3 ? Math.round(strength * 3) : 0;
  if (count === 1) return [[0.5, 0]];
  return Array.from({ length: count }, (_, index) => [index / (count - 1), Math.sin((Math.PI * index) / (count - 1))]);
}
