import { type CSSProperties, type ReactNode, useCallback, useState } from 'react';
import styles from './skeleton_shimmer.module.css';

interface SkeletonShimmerProps {
  /** Milliseconds that the light takes across the placeholder. */
  duration?: number;
  baseColor?: string;
  highlightColor?: string;
  children: ReactNode;
}

/** A placeholder of `Bone`s while something is on its way; a band of light wanders over them all together. */
export function SkeletonShimmer({ duration = 2000, baseColor, highlightColor, children }: SkeletonShimmerProps) {
  const [outline, setOutline] = useState('');
  const followSize = useCallback((root: HTMLDivElement) => {
    const observer = new ResizeObserver(() => setOutline(outlineBones(root)));
    observer.observe(root);
    return () => observer.disconnect();
  }, []);
  const colors = { '--base': baseColor, '--highlight': highlightColor } as CSSProperties;
  return (
    <div ref={followSize} role="status" aria-label="加载中" className={styles.shimmer} style={colors}>
      {children}
      {outline && (
        <div className={styles.bones} style={{ clipPath: `path("${outline}")` }}>
          <div className={styles.light} style={{ animationDuration: `${duration}ms` }} />
        </div>
      )}
    </div>
  );
}

/** Stands for a line of text, a picture or a chip. */
export function Bone({ width, height = 16, radius = 8 }: { width?: string; height?: number; radius?: number }) {
  return <div className={styles.bone} style={{ width, height, borderRadius: radius }} />;
}

/** As one path, because one moving layer under one mask costs a phone less than a moving gradient in each bone. */
function outlineBones(root: HTMLElement): string {
  const origin = root.getBoundingClientRect();
  const outlines = Array.from(root.getElementsByClassName(styles.bone!), (bone) => {
    const { left, top, width, height } = bone.getBoundingClientRect();
    const radius = Math.min(Number.parseFloat(getComputedStyle(bone).borderRadius), width / 2, height / 2);
    const [across, down] = [width - 2 * radius, height - 2 * radius];
    const corner = (x: number, y: number) => `a${radius} ${radius} 0 0 1 ${x * radius} ${y * radius}`;
    const start = `M${left - origin.left + radius} ${top - origin.top}`;
    return `${start}h${across}${corner(1, 1)}v${down}${corner(-1, 1)}h${-across}${corner(-1, -1)}v${-down}${corner(1, -1)}z`;
  });
  return outlines.join('');
}
