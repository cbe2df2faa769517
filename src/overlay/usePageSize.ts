import { useEffect, useState } from 'react';

const measure = () => ({ width: innerWidth, height: innerHeight });

/** The size of the source, for what no style sheet can fit into it. */
export function usePageSize() {
  const [size, setSize] = useState(measure);
  useEffect(() => {
    const update = () => setSize(measure());
    window.addEventListener('resize', update);
    return () => window.removeEventListener('resize', update);
  }, []);
  return size;
}
