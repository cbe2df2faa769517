/*
 * Draws OBS and Sendaro as two tiles joined by a wire, with captions that tell how they stand to
 * each other. The props come down to one look, set as a data attribute on the row. The row counts
 * as a single image for screen readers, so its label speaks for the captions inside. The account
 * line stands outside it and shows only when linked with an account given.
 */
import { Check, CircleAlert } from 'lucide-react';
import { markOf } from '#shared/platforms/marks.ts';
import { LogoTile } from '../../../../components/motion/index.ts';
import { fillSlots } from '../../../../components/widgets/index.ts';
import { t } from '../../../../i18n/index.ts';
import { useMask } from '../../../streamerMode/index.ts';

interface ObsLinkPictureProps {
  /** The plugin is signed in with this account. Null where it needn't be. */
  linked?: boolean | null;
  /**
   * Shown outright only along with `old`. Otherwise it is just the tooltip of the caption under
   * OBS.
   */
  version?: string;
  /** Who is signed in. */
  account?: string;
  /**
   * OBS is signed in, but with a different account.
   */
  other?: boolean;
  /** A newer version is out. */
  old?: boolean;
}

/** OBS and Sendaro, and whether the wire between them holds. */
export function ObsLinkPicture({
  linked = false,
  version = '',
  account = '',
  other = false,
  old = false,
}: ObsLinkPictureProps) {
  // The account passes through this before it is shown, its initial included, so streamer mode
  // covers the letter as well as the address.
  const mask = useMask('email');
  // A warning outranks a working link: linked with an old plugin gives "warn". Only a strict false
  // gives "plain", so null, where no sign-in is needed, gives "on" just as true does. The caption
  // under Sendaro makes the same distinction and stays empty for null.
  const look = old || other ? 'warn' : linked === false ? 'plain' : 'on';
  return (
    <div className="guide-link">
      <div
        className="guide-link-row"
        data-look={look}
        role="img"
        aria-label={linked ? t('OBS is connected to Sendaro') : t('Sendaro is in OBS')}
      >
        <div className="guide-link-end">
          <span className="guide-link-tile">
            <ObsLogo />
          </span>
          <b translate="no">OBS Studio</b>
          {old && version ? (
            <small data-warn>{t('Version {version}', { version })}</small>
          ) : (
            <small title={version ? t('Plugin {version}', { version }) : undefined}>
              {t('Plugin installed')}
            </small>
          )}
        </div>
        <span className="guide-wire">
          <i />
          <span>
            <u />
            <u />
            <u />
            <CircleAlert size={17} />
            <Check size={17} />
          </span>
        </span>
        <div className="guide-link-end">
          <span className="guide-link-tile">
            <LogoTile size={44} />
          </span>
          <b translate="no">Sendaro</b>
          {linked ? (
            <small>{t('Signed in')}</small>
          ) : other ? (
            <small data-warn>{t('Another account')}</small>
          ) : (
            linked === false && <small>{t('Not signed in yet')}</small>
          )}
        </div>
      </div>
      {linked && account && (
        <p className="guide-account">
          <i aria-hidden="true">{mask(account).slice(0, 1).toUpperCase()}</i>
          <span>{fillSlots(t('Signed in as {email}'), { email: <b>{mask(account)}</b> })}</span>
        </p>
      )}
    </div>
  );
}

/**
 * Draws nothing when there is no mark or the mark has no path, which leaves the tile empty.
 */
function ObsLogo() {
  const mark = markOf('obs');
  return mark && 'path' in mark ? (
    <svg viewBox="0 0 24 24" width={40} height={40} fill="#fff" aria-hidden="true">
      <path d={mark.path} />
    </svg>
  ) : null;
}
