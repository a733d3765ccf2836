import { randomNumbers } from '@/base/random_numbers';
import styles from './night_sky.module.css';

const count = 50;
const degree = Math.PI / 180;

/** Two places of each star as parts of the sky, and its size in pixels. The same ones every night. */
const stars = (() => {
  const next = randomNumbers(42);
  return Array.from({ length: count }, () => ({ x: next(), y: next(), radius: next() * 2 + 1 }));
})();

/** A star around the origin, one unit high. */
const shape = Array.from({ length: 10 }, (_, corner) => {
  const angle = (corner * 36 - 90) * degree;
  const distance = corner % 2 === 0 ? 1 : 0.4;
  return `${distance * Math.cos(angle)},${distance * Math.sin(angle)}`;
}).join(' ');

/** The ground of the study pages, behind everything within the page, which needs `isolation: isolate`. */
export function NightSky() {
  return (
    <svg className={styles.sky} aria-hidden="true">
      {stars.map(({ x, y, radius }) => (
        <svg key={x} x={`${x * 100}%`} y={`${y * 100}%`} overflow="visible" aria-hidden="true">
          <polygon points={shape} transform={`scale(${radius})`} />
        </svg>
      ))}
    </svg>
  );
}
