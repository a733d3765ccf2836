import type { CSSProperties, ReactNode } from 'react';
import styles from './skeleton_shimmer.module.css';

/** A placeholder of `Bone`s while something is on its way; a band of light wanders over them. */
export function SkeletonShimmer({ period = 2000, children }: { period?: number; children: ReactNode }) {
  return (
    <div
      role="status"
      aria-label="加载中"
      className={styles.shimmer}
      style={{ '--period': `${period}ms` } as CSSProperties}
    >
      {children}
    </div>
  );
}

/** Stands for a line of text, a picture or a chip. */
export function Bone({ width, height = 16, radius = 8 }: { width?: string; height?: number; radius?: number }) {
  return <div className={styles.bone} style={{ width, height, borderRadius: radius }} />;
}
