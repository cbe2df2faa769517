import type { ReactNode } from 'react';

/** A page of an outside service, in the streamer's browser. */
export const ExternalLink = ({ href, children }: { href: string; children: ReactNode }) => (
  <a href={href} target="_blank" rel="noopener noreferrer">
    {children}
  </a>
);

/** A translated sentence with something else than text at its "{x}": a link, or a bold word. */
export function fillSlot(sentence: string, node: ReactNode) {
  const [before, after] = sentence.split('{x}');
  return (
    <>
      {before}
      {after !== undefined && node}
      {after}
    </>
  );
}
