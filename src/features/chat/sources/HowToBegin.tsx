/*
 * Explains how a link is put to use, and above that asks for a platform while none is connected.
 * The button there sends a page event instead of opening anything itself, so this component
 * needn't know how the connections are shown.
 */
import { sentences } from '#shared/sentences.ts';
import { Notice, NoticeButton } from '../../../components/controls/index.ts';
import { OtherPcNotice } from '../../../components/look/index.ts';
import { t } from '../../../i18n/index.ts';
import { useConnected } from '../../../live/useConnected.ts';
import { useStreamAppWords } from '../../../live/useStreamAppWords.ts';
import { tell } from '../../../services/pageEvents.ts';

/** What to do with the links, and what comes before: without a platform every source stays empty. */
export function HowToBegin() {
  const { name } = useStreamAppWords();
  // An empty list brings up the notice. From the first entry on it is left out, while the hints
  // below stay in either case.
  const connected = useConnected();
  return (
    <div className="source-begin">
      {connected.length === 0 && (
        <Notice
          action={
            <NoticeButton isMain onClick={() => tell('sendaro:open-connections')}>
              {t('Open Platforms')}
            </NoticeButton>
          }
        >
          {t('Connect where you stream first: chat and alerts come from there.')}
        </Notice>
      )}
      <OtherPcNotice />
      <p className="sd-hint">
        {sentences([
          t('Copy a link and add it in {app} as a browser source.', { app: name }),
          t('Most sources stay empty until something happens: unlock the tests at the top to try them.'),
        ])}
      </p>
    </div>
  );
}
