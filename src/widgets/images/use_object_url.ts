import { useEffect, useState } from 'react';

/** An address for a picture in memory, for as long as the view shows it. */
export function useObjectUrl(image: Blob): string | null {
  const [url, setUrl] = useState<string | null>(null);
  useEffect(() => {
    const created = URL.createObjectURL(image);
    setUrl(created);
    return () => URL.revokeObjectURL(created);
  }, [image]);
  return url;
}
