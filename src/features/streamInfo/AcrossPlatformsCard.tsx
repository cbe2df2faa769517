/*
 * Lets the user choose which platforms add to the combined viewer number and what starts a stream
 * session. Both choices live in the same settings group: the card reads them from there and writes
 * each change straight back, with no draft or save step in between.
 */
import { platformIds } from '#shared/platforms/list.ts';
import { Field, PlatformTogglePills, SectionCard, SelectMenu } from '../../components/controls/index.ts';
import { msg, t } from '../../i18n/index.ts';
import { useAppWindow, useSetting } from '../../live/index.tsx';

/**
 * Worked out once at load, as it depends on the platform list and not on settings.
 */
const VIEWER_COUNT_PLATFORMS = platformIds({ kind: 'streaming', can: 'hasViewerCount' });

/**
 * The value is what gets stored. Label and hint pass through t on each render, not here, because
 * this list is built only once.
 */
const SESSION_SOURCES = [
  {
    value: 'auto',
    label: msg('Automatic'),
    hint: msg(
      'Counters reset as soon as you go live. The triggers wait up to two minutes for Twitch, or for OBS if Twitch is not connected.',
    ),
  },
  { value: 'twitch', label: msg('Twitch goes live'), hint: msg("Twitch's own go-live signal.") },
  {
    value: 'obs',
    label: msg('OBS starts streaming'),
    hint: msg('Needs the OBS connection under Actions.'),
  },
  {
    value: 'platforms',
    label: msg('Any platform goes live'),
    hint: msg('The first connected platform seen live starts the session, and it ends when all are offline.'),
  },
];

/** How one stream that goes to several platforms is counted. */
export function AcrossPlatformsCard() {
  const { updateNestedSetting } = useAppWindow();
  // A platform missing from viewerTotal counts as on, since only an explicit false turns it off: {
  // twitch: false } shows every other pill lit. A change is laid over the stored object, so the
  // other platforms keep their choice.
  const { viewerTotal, sessionSource } = useSetting('sendaro');
  return (
    <SectionCard
      title={t('Across platforms')}
      hint={t('How the app treats a stream that goes to more than one platform.')}
    >
      <Field
        label={t('Count viewers from')}
        hint={t('Platforms included in the combined viewer number on Home and in viewer goals.')}
      >
        <PlatformTogglePills
          keys={VIEWER_COUNT_PLATFORMS}
          value={Object.fromEntries(VIEWER_COUNT_PLATFORMS.map(id => [id, viewerTotal[id] !== false]))}
          onChange={change => updateNestedSetting('sendaro', 'viewerTotal', { ...viewerTotal, ...change })}
        />
      </Field>
      <Field
        label={t('A stream starts when')}
        hint={t(
          'Decides when per-stream counters reset (goals set to reset each stream, session labels, song request limits) and when the Stream session triggers fire.',
        )}
      >
        <SelectMenu
          size="md"
          ariaLabel={t('What starts a stream session')}
          value={sessionSource}
          options={SESSION_SOURCES.map(({ value, label, hint }) => ({
            value,
            label: t(label),
            hint: t(hint),
          }))}
          onChange={source => updateNestedSetting('sendaro', 'sessionSource', source)}
        />
      </Field>
    </SectionCard>
  );
}
