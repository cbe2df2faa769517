/*
 * Explains in three steps how to stream from a phone, next to a code that opens the page on
 * another device. It holds no state: the address, the busy flag and the action come from the
 * caller. In remote mode the connect button gives way to a hint.
 */
import { ArrowRight, Smartphone } from 'lucide-react';
import { QrCode } from '../../components/qrCode/index.ts';
import { t } from '../../i18n/index.ts';
import { isRemoteMode } from '../../services/address.ts';

/**
 * The caller decides whether the introduction shows at all; nothing in here checks the source or
 * the stream.
 */
interface PhoneIntroProps {
  /** This page on the service's website. */
  address: string;
  /**
   * Blocks the button while the relay is busy, so no second change of the source starts from here.
   */
  isBusy: boolean;
  /**
   * Called from the button alone, and so not in remote mode, where a line points to the app on the
   * PC instead.
   */
  onConnect: () => void;
}

/** For whoever has never streamed from a phone. */
export const PhoneIntro = ({ address, isBusy, onConnect }: PhoneIntroProps) => (
  <section className="ui-card phone-intro">
    <div className="sd-stack">
      <span className="phone-kicker">
        <Smartphone size={14} aria-hidden="true" />
        {t('Streaming from your phone')}
      </span>
      <h2>{t('Go live from anywhere, with just your phone')}</h2>
      <ol className="sd-steps">
        <li>
          <b>{t('Get a streaming app on your phone')}</b>
          <p className="sd-hint">
            {t(
              'Moblin, IRL Pro, BELABOX or Larix. They send your camera to Sendaro Cloud, the way OBS does on a computer.',
            )}
          </p>
        </li>
        <li>
          <b>{t('Connect it to Sendaro')}</b>
          <p className="sd-hint">
            {t('The Setup guide shows the address and key to put in the app (Moblin can even scan it).')}
          </p>
        </li>
        <li>
          <b>{t('Go live in the app')}</b>
          <p className="sd-hint">
            {t(
              'The cloud sends you to all your platforms. With Disconnect protection on, your BRB screen keeps viewers watching when your signal drops.',
            )}
          </p>
        </li>
      </ol>
      {isRemoteMode ? (
        <p className="sd-hint">{t('Connect it in the Sendaro app on your PC.')}</p>
      ) : (
        <button type="button" className="ui-btn" disabled={isBusy} onClick={onConnect}>
          {t('Connect my phone')}
          <ArrowRight size={14} aria-hidden="true" />
        </button>
      )}
    </div>
    <figure>
      <QrCode text={address} size={150} label={t('QR code that opens this page on your phone')} />
      <figcaption className="sd-hint">
        {t(
          'Scan with a second phone or a tablet to watch your stream there. The phone you stream from has to stay on its camera screen.',
        )}
      </figcaption>
    </figure>
  </section>
);
