import BrokenImageOutlined from '@mui/icons-material/BrokenImageOutlined';
import ImageOutlined from '@mui/icons-material/ImageOutlined';
import { type ReactNode, useState } from 'react';
import styles from './markdown.module.css';

interface NetworkImageProps {
  address: string;
  width?: number;
  height?: number;
  className?: string;
  whileLoading?: ReactNode;
  whenFailed?: ReactNode;
}

/** Addresses come from notes and from the model: only those of the open web are loaded, and none learns who asks. */
export function NetworkImage({
  address,
  width,
  height,
  className,
  whileLoading = <Placeholder icon={<ImageOutlined />} />,
  whenFailed = <Placeholder icon={<BrokenImageOutlined />} />,
}: NetworkImageProps) {
  const [state, setState] = useState<'loading' | 'shown' | 'failed'>('loading');
  if (state === 'failed' || !/^https?:\/\//i.test(address)) return whenFailed;
  return (
    <>
      {/* Before what stands in for it: behind that, it would lie outside of a paragraph of its own, and never be loaded. */}
      <img
        className={className}
        src={address}
        alt=""
        width={width}
        height={height}
        referrerPolicy="no-referrer"
        loading="lazy"
        style={state === 'loading' ? { position: 'absolute', visibility: 'hidden' } : undefined}
        onLoad={() => setState('shown')}
        onError={() => setState('failed')}
      />
      {state === 'loading' && whileLoading}
    </>
  );
}

const Placeholder = ({ icon }: { icon: ReactNode }) => <span className={styles.imagePlaceholder}>{icon}</span>;
