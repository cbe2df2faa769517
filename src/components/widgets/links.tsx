import { Fragment, type ReactNode } from 'react';

/** A page of an outside service, in the streamer's browser. */
export const ExternalLink = ({ href, children }: { href: string; children: ReactNode }) => (
  <a href={href} target="_blank" rel="noopener noreferrer">
    {children}
  </a>
);

/** A translated sentence with something else than text at its "{x}" and other names: a link, or a bold word. */
export const fillSlots = (sentence: string, nodes: Readonly<Record<string, ReactNode>>) =>
  sentence
    .split(/(\{\w+\})/)
    .map((part, at) => (
      <Fragment key={at}>{at % 2 === 1 ? (nodes[part.slice(1, -1)] ?? part) : part}</Fragment>
    ));

export const fillSlot = (sentence: string, node: ReactNode) => fillSlots(sentence, { x: node });
