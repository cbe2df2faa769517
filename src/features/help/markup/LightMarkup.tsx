import { Fragment } from 'react';
import { ExternalLink } from '../../../components/widgets/index.ts';
import { type Inline, parseMarkup } from './parse.ts';

const InlineMarkup = ({ parts }: { parts: readonly Inline[] }) =>
  parts.map((part, index) => {
    if (typeof part === 'string') return <Fragment key={index}>{part}</Fragment>;
    if (part.look === 'link') {
      return (
        <ExternalLink key={index} href={part.address}>
          {part.text}
        </ExternalLink>
      );
    }
    const Look = part.look === 'bold' ? 'b' : 'i';
    return <Look key={index}>{part.text}</Look>;
  });

/** What somebody wrote in the help chat. */
export const LightMarkup = ({ text }: { text: string }) => (
  <div className="help-text" translate="no">
    {parseMarkup(text).map((block, index) => {
      if (block.kind === 'paragraph') {
        return (
          <p key={index}>
            {block.lines.map((line, at) => (
              <Fragment key={at}>
                {at > 0 && '\n'}
                <InlineMarkup parts={line} />
              </Fragment>
            ))}
          </p>
        );
      }
      const List = block.kind === 'bullets' ? 'ul' : 'ol';
      return (
        <List key={index}>
          {block.items.map((item, at) => (
            <li key={at}>
              <InlineMarkup parts={item} />
            </li>
          ))}
        </List>
      );
    })}
  </div>
);
