import './sourceList.css';
import type { ReactNode } from 'react';
import { useStreamAppWords } from '../../live/useStreamAppWords.ts';
import { SectionCard } from '../controls/index.ts';

/** The addresses of a page's overlay, each a `CopyUrlRow`, under the streamer's own word for a browser source. */
export function SourceCard({ children, after }: { children: ReactNode; after?: ReactNode }) {
  const { Source } = useStreamAppWords();
  return (
    <SectionCard title={Source}>
      <ul className="source-list">{children}</ul>
      {after}
    </SectionCard>
  );
}
