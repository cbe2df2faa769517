/*
 * Shows a picture of the stream with chat in it, and below it a short list of what is set up. It
 * takes the newest real lines from `chat`, and sample lines as long as there are none. An empty
 * `app` drops what concerns the overlay: the scene, the overlay's status row and the hint about
 * its look.
 */
import { plainWords } from '#shared/platforms/kickEmotes.ts';
import { StatusPill } from '../../components/controls/index.ts';
import { t } from '../../i18n/index.ts';
import type { FeedRow } from '../../live/feed.ts';
import { labelsOf, type SetupPlatform } from './platforms.ts';
import { StreamPicture } from './StreamPicture.tsx';
import { SETUP_SAMPLE_CHAT } from './samples.ts';

const SHOWN = 4;
/**
 * The samples get ids of their own, from s1 upward, since the picture takes them in the same place
 * as real lines, which bring theirs.
 */
const SAMPLES = SETUP_SAMPLE_CHAT.map((line, at) => ({ ...line, id: `s${at + 1}` }));

/**
 * `data-on` becomes undefined instead of false, so React leaves the attribute out and a style that
 * matches on its presence applies only when it is on.
 */
const PreviewStatusItem = ({ name, detail, isOn }: { name: string; detail: string; isOn: boolean }) => (
  <li data-on={isOn || undefined}>
    <b>{name}</b> {detail}
  </li>
);

interface SetupPreviewProps {
  chat: readonly FeedRow[];
  usable: readonly SetupPlatform[];
  /** Empty for a phone, which shows no overlay. */
  app: string;
  hasOverlay: boolean;
}

/** The chat as it will look on stream, with real lines as soon as there are some. */
export function SetupPreview({ chat, usable, app, hasOverlay }: SetupPreviewProps) {
  // Takes the last four lines in their order, or fewer if fewer have come. A line without a user
  // name gets a placeholder, and `plainWords` prepares the text according to its platform.
  const real = chat.slice(-SHOWN).map(({ id, user, platform, text }) => ({
    id,
    platform,
    user: user || t('anon'),
    text: plainWords({ platform, text }),
  }));
  // Samples and real lines are never mixed: a single real line replaces all samples, and the pill
  // changes with it.
  const isReal = real.length > 0;
  return (
    <section className="begin-preview" aria-label={t('Preview')}>
      <header className="sd-card-head">
        <h3 className="ui-section-title">{app ? t('What your viewers will see') : t('Chat in this app')}</h3>
        <div className="sd-card-action">
          <StatusPill tone={isReal ? 'success' : 'neutral'} dot={isReal}>
            {isReal ? t('Your chat') : t('Sample chat')}
          </StatusPill>
        </div>
      </header>
      <StreamPicture
        label={t('Stream preview with the chat overlay in the corner')}
        lines={isReal ? real : SAMPLES}
      >
        {app && <span className="begin-scene">{t('Your game or camera')}</span>}
      </StreamPicture>
      <ul className="begin-status">
        <PreviewStatusItem
          name={t('Chat')}
          isOn={usable.length > 0}
          detail={
            usable.length > 0
              ? t('{names} set up', { names: labelsOf(usable) })
              : t('not connected yet, showing samples')
          }
        />
        {app && (
          <PreviewStatusItem
            name={app}
            isOn={hasOverlay}
            detail={hasOverlay ? t('overlay is loaded') : t('not added yet')}
          />
        )}
      </ul>
      {app && <p className="sd-hint">{t('Change the look under Chat Overlay and it changes here.')}</p>}
    </section>
  );
}
