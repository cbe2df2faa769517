/*
 * Offers the optional parts of the setup: help with a vertical stream, recommended quality
 * settings and, for some flows, a notice or a plugin choice. Extras reads the flow, lets helpFor
 * pick a title and content for both dialogs by the kind of source, and draws the buttons that open
 * them. Which dialog shows is held in one piece of state, so the two are never open together.
 */
import { SlidersHorizontal, Smartphone } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { Notice, NoticeButton } from '../../../components/controls/index.ts';
import { t } from '../../../i18n/index.ts';
import { openTab } from '../../../services/pageEvents.ts';
import { SpeedLink } from '../speed/SpeedLink.tsx';
import { AppQualitySettings, AppVerticalStream } from './apps/steps.tsx';
import { ObsQualityTips } from './obs/quality.tsx';
import { VerticalLine, VerticalStreamHelp, verticalFeedLine } from './pc/vertical.tsx';
import { PhoneVerticalStream } from './phone/otherSteps.tsx';
import { PhoneQuality } from './phone/PhoneScreens.tsx';
import { SetupDialog } from './pieces/index.ts';
import { couldUsePlugin, VerticalPluginOffer } from './plugin/PluginSteps.tsx';
import { TwitchQualityChoice } from './plugin/TwitchQualityChoice.tsx';
import type { Flow } from './useFlow.ts';

interface Help {
  title: string;
  content: ReactNode;
}

/**
 * Both entries come back for every kind, so the caller fills its two dialogs without asking what
 * the source is. Phone and OBS return early; whatever is left is handled as another app.
 */
function helpFor({ relay, status, isCloud, kind, app }: Flow): { vertical: Help; quality: Help } {
  const speed = <SpeedLink>{t('Speed test')}</SpeedLink>;
  if (kind === 'phone') {
    return {
      vertical: {
        title: t('Vertical stream from a phone'),
        content: <PhoneVerticalStream relay={relay} />,
      },
      quality: { title: t('Recommended phone settings'), content: <PhoneQuality /> },
    };
  }
  if (kind === 'obs') {
    return {
      vertical: { title: t('Vertical stream'), content: <VerticalStreamHelp relay={relay} /> },
      quality: {
        title: t('Recommended OBS quality settings'),
        content: <ObsQualityTips isCloud={isCloud} speed={speed} />,
      },
    };
  }
  // Without a status there is no ingest, and the defaults apply: the key is then "vertical". The
  // secure address is used only when the app asks for it and one is known; otherwise the plain
  // server is shown.
  const { server = '', secureServer = '', verticalKey = 'vertical' } = status?.ingest ?? {};
  return {
    vertical: {
      title: t('Vertical stream'),
      content: (
        <AppVerticalStream
          app={app}
          server={(app.secure && secureServer) || server}
          verticalKey={verticalKey}
        />
      ),
    },
    quality: {
      title: t('Recommended quality settings'),
      content: <AppQualitySettings app={app} speed={speed} />,
    },
  };
}

const ProtectPhone = () => (
  <Notice action={<NoticeButton onClick={() => openTab('sendaroProtection')}>{t('Set it up')}</NoticeButton>}>
    {t(
      'Turn on Disconnect protection: when your phone loses signal, your platforms show your BRB screen and the same broadcast carries on when the signal is back, instead of ending.',
    )}
  </Notice>
);

/** What only some need, beside the test. */
export function Extras({ flow }: { flow: Flow }) {
  const { relay, status, kind, road, isConnected } = flow;
  // One value for both dialogs: setting "quality" also shuts "vertical", and the empty string
  // means that neither is open.
  const [open, setOpen] = useState<'' | 'vertical' | 'quality'>('');
  const close = () => setOpen('');
  // Worked out on each render, even with both dialogs shut, so their content follows when the flow
  // changes to another kind.
  const { vertical, quality } = helpFor(flow);
  // The phone notice needs an explicit false: while the status is missing or doesn't say, no
  // notice appears. The vertical button is left out where couldUsePlugin holds, while the one for
  // quality shows for every kind.
  return (
    <>
      {kind === 'phone' && status?.protection === false && <ProtectPhone />}
      {road === 'plugin' && isConnected && <TwitchQualityChoice relay={relay} />}
      <VerticalPluginOffer flow={flow} />
      <div className="sd-line">
        <span className="sd-hint">{t('Optional:')}</span>
        {!couldUsePlugin(flow) && (
          <button type="button" className="ui-btn-secondary ui-btn-sm" onClick={() => setOpen('vertical')}>
            <Smartphone size={14} aria-hidden="true" />
            {t('Vertical stream')}
          </button>
        )}
        <button type="button" className="ui-btn-secondary ui-btn-sm" onClick={() => setOpen('quality')}>
          <SlidersHorizontal size={14} aria-hidden="true" />
          {t('Recommended quality settings')}
        </button>
        {kind === 'phone' && (
          <button type="button" className="sd-link" onClick={() => openTab('sendaroPhone')}>
            {t('Phone streaming page')}
          </button>
        )}
      </div>
      {kind === 'obs' && <VerticalLine line={verticalFeedLine(status)} />}
      <SetupDialog open={open === 'vertical'} onClose={close} title={vertical.title}>
        {vertical.content}
      </SetupDialog>
      <SetupDialog open={open === 'quality'} onClose={close} title={quality.title}>
        {quality.content}
      </SetupDialog>
    </>
  );
}
