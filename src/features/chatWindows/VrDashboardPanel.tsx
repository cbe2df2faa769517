/*
 * Draws the settings of the VR dashboard: buttons that open and close its window, two sliders for
 * its size and a switch for each card. Saved values come in through useSetting, and changes go
 * back through patch, which merges them into the vrDashboard setting. A new size goes two ways,
 * into the setting for later and to the server for a window that is already open. In remote mode
 * the two buttons are left out, while the sliders and switches stay.
 */
import type { Settings } from '#shared/settings/index.ts';
import { SectionCard, SwitchRow } from '../../components/controls/index.ts';
import { Slider } from '../../components/look/index.ts';
import { msg, t } from '../../i18n/index.ts';
import { useAppWindow, useSetting } from '../../live/index.tsx';
import { isRemoteMode } from '../../services/address.ts';
import { apiPostWithToast, postJson } from '../../services/api.ts';

type VrDashboard = Settings['vrDashboard'];
/**
 * The keys of the setting that begin with show, such as showWatchers. A key that is misspelled in
 * the table below, or renamed in the settings, then fails the type check.
 */
type CardKey = Extract<keyof VrDashboard, `show${string}`>;

/**
 * The switches appear in this order. The type doesn't demand that the table is complete, so a new
 * show key gets a switch only once it has a row here.
 */
const VR_DASHBOARD_CARDS: readonly [key: CardKey, label: string, hint: string][] = [
  ['showWatchers', msg('Watchers'), msg("Who's chatting, per platform.")],
  ['showTopLikers', msg('Top likers'), msg('TikTok like leaderboard.')],
  ['showQuickCommands', msg('Quick commands'), msg('TTS on/off, who gets read, clear chat.')],
  ['showConnections', msg('Connections'), msg('Connect or stop each platform.')],
  ['showModules', msg('Modules'), msg('Song requests, Ko-fi, alerts and more.')],
  ['showChatPlatformFilter', msg('Show in chat'), msg('Which platforms appear in the chat overlay.')],
  ['showVrFilter', msg('VR overlay filters'), msg('Which events and platforms the VR overlay shows.')],
  ['showTest', msg('Test / simulate'), msg('Buttons that send test events (while tests are unlocked).')],
  ['showSystem', msg('System'), msg('Test lock and VR overlay controls.')],
];

export default function VrDashboardPanel() {
  const { updateSetting } = useAppWindow();
  const saved = useSetting('vrDashboard');
  // A width of 0 falls back too, not just a missing one. The hint under the sliders names 380 ×
  // 820, so these two defaults and that text belong together.
  const width = saved.windowWidth || 380;
  const height = saved.windowHeight || 820;
  // Merges into the old value that the update hands over and not into saved, which is as old as
  // the last render; two quick changes then keep each other's fields.
  const patch = (part: Partial<VrDashboard>) => updateSetting('vrDashboard', old => ({ ...old, ...part }));

  /** An open window follows each step of the slider. */
  function resize(size: { width: number; height: number }) {
    // Both sides are passed even if one moved: Width dragged to 500 at a height of 820 saves and
    // sends 500 and 820.
    patch({ windowWidth: size.width, windowHeight: size.height });
    // Sent apart from the saving, and without a message of its own for a failure, as a single drag
    // can call this many times.
    postJson('POST /api/vrdashboard/size', { body: size });
  }

  // In the list of cards, only a saved false turns a switch off. A card whose key is missing from
  // the setting shows as on.
  return (
    <div className="panel-columns">
      <SectionCard
        title={t('Window')}
        hintInline={t('A see-through window that stays on top, for pinning into your VR overlay app.')}
      >
        {!isRemoteMode && (
          <div className="sd-line">
            <button
              type="button"
              className="ui-btn"
              onClick={() =>
                apiPostWithToast('POST /api/vrdashboard/open', {
                  body: { width, height },
                  failMessage: t('Could not open the dashboard window'),
                })
              }
            >
              {t('Open dashboard')}
            </button>
            <button
              type="button"
              className="ui-btn-secondary"
              onClick={() =>
                apiPostWithToast('POST /api/vrdashboard/close', {
                  failMessage: t('Could not close the dashboard window'),
                })
              }
            >
              {t('Close')}
            </button>
          </div>
        )}
        <Slider
          label={t('Width')}
          value={width}
          min={300}
          max={1200}
          step={10}
          suffix="px"
          onChange={next => resize({ width: next, height })}
        />
        <Slider
          label={t('Height')}
          value={height}
          min={400}
          max={1400}
          step={10}
          suffix="px"
          onChange={next => resize({ width, height: next })}
        />
        <p className="sd-hint">
          {t(
            '380 × 820 fits a VR side rail. A wider window puts the cards in two columns. An open window resizes as you drag.',
          )}
        </p>
      </SectionCard>
      <SectionCard
        title={t('Cards')}
        hintInline={t('Choose which sections the dashboard shows. Changes apply right away.')}
      >
        {VR_DASHBOARD_CARDS.map(([key, label, hint]) => (
          <SwitchRow
            key={key}
            label={t(label)}
            hintInline={t(hint)}
            checked={saved[key] !== false}
            onChange={on => patch({ [key]: on })}
          />
        ))}
      </SectionCard>
    </div>
  );
}
