/*
 * Draws the page as a small phone from the form it is given, without asking the service, so
 * unsaved edits show right away. Blank links are dropped first; the rest are cut to the first few
 * rows, and a last line counts those left over.
 */
import { PlatformMark } from '../../../components/widgets/index.ts';
import { msg, t } from '../../../i18n/index.ts';
import { channelHandle, isFilled, type LinkPlatform, type PageForm } from './rules.ts';

/**
 * With six filled links, four rows are drawn and the line below says "+2 more".
 */
const MOST_SHOWN = 4;
/**
 * Also the placeholder of the name field in EditCard, so both show the same words.
 */
export const NO_NAME = msg('Your streamer name');

interface ChannelPagePreviewProps {
  form: PageForm;
  platforms: readonly LinkPlatform[];
}

/** What viewers see of the page on their phone. */
export function ChannelPagePreview({ form, platforms }: ChannelPagePreviewProps) {
  const { title, name, bio, mode } = form;
  // The face below takes the first character of this and relies on there being one, hence the
  // fallback after trimming. It spreads the string so that an emoji isn't cut in half.
  const shownName = (title || name).trim() || t(NO_NAME);
  // Filtered before anything is counted or numbered: with a blank row first and Twitch second,
  // Twitch has index 0 and gets the live mark.
  const links = form.links.filter(isFilled);
  const labelOf = (platform: string) => platforms.find(({ id }) => id === platform)?.label ?? platform;
  return (
    <figure className="page-preview" aria-label={t('Preview of your page')}>
      <div className="page-phone">
        <span className="page-face" translate="no">
          {[...shownName][0]!.toUpperCase()}
        </span>
        <b translate="no">{shownName}</b>
        {bio && <p translate="no">{bio}</p>}
        {links.length === 0 && <p>{t('Your channels show here')}</p>}
        <ul>
          {links.slice(0, MOST_SHOWN).map(({ platform, url }, index) => (
            <li key={index}>
              <PlatformMark
                platform={platform}
                label={labelOf(platform)}
                size={20}
                isAlone={channelHandle(url) !== ''}
              />
              <span translate="no">{channelHandle(url) || labelOf(platform)}</span>
              {mode === 'live' && index === 0 && <span className="page-live">{t('LIVE')}</span>}
            </li>
          ))}
        </ul>
        {links.length > MOST_SHOWN && <p>{t('+{n} more', { n: links.length - MOST_SHOWN })}</p>}
      </div>
      <figcaption className="sd-hint">{t('Preview')}</figcaption>
    </figure>
  );
}
