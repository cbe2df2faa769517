import type { ReactNode } from 'react';
import { OVERLAYS_STAY_HERE } from '#shared/otherPc.ts';
import { t } from '../../i18n/index.ts';
import { useObsLink } from '../../live/obsLink.ts';
import { useStreamAppWords } from '../../live/useStreamAppWords.ts';
import { PC_ORIGIN } from '../../services/address.ts';
import { CopyButton, SectionCard } from '../controls/index.ts';

interface SourceCardProps {
  /** Without the server. */
  address: `/?${string}`;
  hint?: ReactNode;
  /** Further addresses, each a `CopyUrlRow`. */
  children?: ReactNode;
}

/** Ends every page that shapes an overlay: its address, under the streamer's own word for a browser source. */
export function SourceCard({ address, hint, children }: SourceCardProps) {
  const { Source } = useStreamAppWords();
  const isElsewhere = Boolean(useObsLink().elsewhere);
  const url = PC_ORIGIN + address;
  return (
    <SectionCard
      title={Source}
      hint={hint}
      hintInline={isElsewhere && t(OVERLAYS_STAY_HERE)}
      action={
        <CopyButton value={url} title={t('Copy {url}', { url })} className="ui-btn-secondary ui-btn-sm" />
      }
    >
      {children}
    </SectionCard>
  );
}
