import { type ReactNode, Suspense, use } from 'react';

const never = new Promise<never>(() => {});

function Suspender({ isFrozen, children }: { isFrozen: boolean; children: ReactNode }) {
  if (isFrozen) use(never);
  return children;
}

/**
 * Keeps a covered view mounted with its state and scroll positions, but hidden and without drawing it again. Its effects go
 * on, but refs are empty and layout effects ended until it is shown again, when they begin anew. So what listens all the
 * time takes its element once, at the beginning of the effect.
 */
export function Freeze({ isFrozen, children }: { isFrozen: boolean; children: ReactNode }) {
  return (
    <Suspense fallback={null}>
      <Suspender isFrozen={isFrozen}>{children}</Suspender>
    </Suspense>
  );
}
