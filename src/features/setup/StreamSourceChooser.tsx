/*
 * Offers OBS, another app or a phone, and writes the pick into the relay setting. The marked
 * choice is not kept here but worked out from the saved fields by streamSourceOf, so a pick
 * becomes visible by way of the setting. For a signed-in cloud relay the same fields are sent
 * there too.
 */
import { type LucideIcon, MonitorPlay, Shapes, Smartphone } from 'lucide-react';
import { msg } from '#shared/msg.ts';
import { STREAM_APPS } from '#shared/streamApps/index.ts';
import { PickList, SelectMenu } from '../../components/controls/index.ts';
import { t } from '../../i18n/index.ts';
import { useAppWindow, useSetting } from '../../live/index.tsx';
import { useRelay } from '../relay/index.ts';
import { type StreamSource, streamSourceOf } from './source.ts';

/**
 * Built once at load, so the texts are only marked with `msg` here and translated with `t` on each
 * drawing.
 */
const STREAM_SOURCES: readonly { id: StreamSource; icon: LucideIcon; title: string; note: string }[] = [
  { id: 'obs', icon: MonitorPlay, title: 'OBS Studio', note: msg('Free. Most streamers use it.') },
  { id: 'app', icon: Shapes, title: msg('Another app'), note: msg('Streamlabs, Meld, PRISM and more.') },
  {
    id: 'phone',
    icon: Smartphone,
    title: msg('A phone'),
    note: msg('TikTok, Instagram or a streaming app.'),
  },
];

/**
 * Must not be empty, as its first entry is what a pick of 'Another app' saves.
 */
const OTHER_APPS = STREAM_APPS.filter(({ id }) => id !== 'obs');

/** What the stream comes from. Each choice is saved at once. */
export function StreamSourceChooser({ onPick }: { onPick: () => void }) {
  const { updateSetting } = useAppWindow();
  const relay = useSetting('relay');
  const current = streamSourceOf(relay);
  const { isCloud, link, setRelay } = useRelay({ isWatched: false });

  // Takes just the fields that change and merges them into the old setting, so the other relay
  // fields stay as they are.
  function change(fields: Pick<Partial<typeof relay>, 'ingestSource' | 'ingestApp'>) {
    updateSetting('relay', old => ({ ...old, ...fields }));
    // The relay there has a copy of its own.
    if (isCloud && link?.signedIn) void setRelay(fields);
  }

  // Reports the pick even if it is the current one, but then saves nothing. Otherwise picking
  // 'app' again would replace the app from the menu with the first of OTHER_APPS. A phone leaves
  // `ingestApp` untouched.
  function pick(id: StreamSource) {
    onPick();
    if (id === current) return;
    if (id === 'phone') change({ ingestSource: 'phone' });
    else change({ ingestSource: 'obs', ingestApp: id === 'obs' ? 'obs' : OTHER_APPS[0]!.id });
  }

  return (
    <div className="sd-stack">
      <PickList<StreamSource>
        label={t('What you stream with')}
        value={current}
        choices={STREAM_SOURCES.map(({ id, icon, title, note }) => ({
          value: id,
          icon,
          title: t(title),
          note: t(note),
        }))}
        onPick={pick}
      />
      {current === 'app' && (
        <div className="sd-line">
          <span>{t('Which app?')}</span>
          <SelectMenu
            ariaLabel={t('Your streaming app')}
            value={relay.ingestApp}
            options={OTHER_APPS.map(({ id, name }) => ({ value: id, label: t(name) }))}
            onChange={ingestApp => change({ ingestSource: 'obs', ingestApp })}
          />
        </div>
      )}
    </div>
  );
}
