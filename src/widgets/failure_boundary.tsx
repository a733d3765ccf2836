import Button from '@mui/material/Button';
import { Component, type ComponentType, lazy, type ReactNode, useEffect, useState } from 'react';
import { log } from '@/base/log';
import styles from './states.module.css';

interface FailureProps {
  text?: string;
  onRetry: () => void;
  /** The way back, where there is one. */
  onBack?: () => void;
  onShown?: () => void;
}

/** Stands in the place of what could not be loaded or drawn. */
export function Failure({ text = '页面打开失败，请稍后重试', onRetry, onBack, onShown }: FailureProps) {
  // biome-ignore lint/correctness/useExhaustiveDependencies: it is shown once
  useEffect(() => onShown?.(), []);
  return (
    <div className={styles.state} role="alert">
      <p className={styles.text}>{text}</p>
      <div className={styles.actions}>
        {onBack && <Button onClick={onBack}>返回</Button>}
        <Button variant="outlined" onClick={onRetry}>
          重试
        </Button>
      </div>
    </div>
  );
}

interface FailureBoundaryProps {
  children: () => ReactNode;
  /** What is drawn; something else gets a try of its own. */
  subject?: unknown;
  /** Draws what stands there after an error. */
  fallback: (retry: () => void, error: unknown) => ReactNode;
}

/** Keeps an error while drawing from taking everything around it off the screen. */
export class FailureBoundary extends Component<FailureBoundaryProps, { failure: { error: unknown } | null }> {
  override state = { failure: null as { error: unknown } | null };

  static getDerivedStateFromError(error: unknown) {
    return { failure: { error } };
  }

  override componentDidCatch(error: unknown): void {
    log('❌ 界面显示失败: ', error);
  }

  override componentDidUpdate(previous: FailureBoundaryProps): void {
    if (this.state.failure && previous.subject !== this.props.subject) this.#retry();
  }

  readonly #retry = () => this.setState({ failure: null });

  override render(): ReactNode {
    const { failure } = this.state;
    return failure ? this.props.fallback(this.#retry, failure.error) : <Drawn render={this.props.children} />;
  }
}

/** A boundary catches only what is thrown below it. */
const Drawn = ({ render }: { render: () => ReactNode }) => render();

/**
 * A part of a page whose code is loaded when it is first drawn. Unlike with React's own `lazy`, a file that could not be
 * loaded is asked for again by "重试", and wherever the part is drawn next. The rest of the page works on. What shows
 * meanwhile is up to the `Suspense` around it.
 */
export function lazyPart<Props extends object>(load: () => Promise<ComponentType<Props>>): ComponentType<Props> {
  let isMissing = false;
  const begin = () =>
    lazy(async () => {
      try {
        return { default: await load() };
      } catch (error) {
        isMissing = true;
        throw error;
      }
    });
  let View = begin();
  /** Only once the failure stands there: until then, each try would draw the part anew, and so begin the next. */
  const forget = () => {
    if (isMissing) View = begin();
    isMissing = false;
  };
  return (props) => (
    <FailureBoundary fallback={(retry) => <Failure text="内容加载失败，请稍后重试" onShown={forget} onRetry={retry} />}>
      {() => <View {...props} />}
    </FailureBoundary>
  );
}

/**
 * A small control above a page, loaded beside it. Nothing stands for it while its file can't be loaded; it comes with the
 * network, or when the page is drawn anew.
 */
export function lazyControl(load: () => Promise<ComponentType>): ComponentType {
  return () => {
    const [View, setView] = useState<ComponentType | null>(null);
    useEffect(() => {
      const begin = () => {
        load().then(
          (loaded) => setView(() => loaded),
          (error) => log('⚠️ 界面组件加载失败: ', error),
        );
      };
      begin();
      window.addEventListener('online', begin);
      return () => window.removeEventListener('online', begin);
    }, []);
    return View && <FailureBoundary fallback={() => null}>{() => <View />}</FailureBoundary>;
  };
}
