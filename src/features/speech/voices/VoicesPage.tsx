/*
 * Lays out the page that shows the live speech queue in one column, and the voices with the
 * viewers' own choices in the other. It keeps no state and hands no props to the three panels, so
 * each has to get and change its data by itself. The style import is here for its side effect.
 */
import '../speech.css';
import { SectionCard } from '../../../components/controls/index.ts';
import { t } from '../../../i18n/index.ts';
import { SpeechHead } from '../SpeechHead.tsx';
import { AliasList } from './AliasList.tsx';
import { PerUserVoices } from './PerUserVoices.tsx';
import { QueuePanel } from './QueuePanel.tsx';

/** What is being said right now, and in which voices. */
export default function VoicesPage() {
  return (
    <>
      <SpeechHead tab="ttsVoices" />
      <div className="panel-columns roomy">
        <div className="at-right">
          <SectionCard
            title={t('Live queue')}
            hint={t(
              "Live TTS queue: shows what's speaking, what's lined up, and recent history. New entries animate in at the top. Skip, Clear and Stop act on the queue immediately and reach every OBS browser source.",
            )}
          >
            <QueuePanel />
          </SectionCard>
        </div>
        <div>
          <AliasList />
          <PerUserVoices />
        </div>
      </div>
    </>
  );
}
