/*
 * Lists the scenes with their trigger and duration, and lets the user add, duplicate, delete and
 * test them. It keeps no list of its own: each change builds a new array for onChange, and the
 * tools appear on the selected row only. A test first asks whether tests are locked. If so, the
 * scene plays in the editor through onTry; otherwise the settings are saved, the scenes window is
 * opened and the trigger is sent, in that order.
 */
import { Check, Copy, Play, Plus } from 'lucide-react';
import { useState } from 'react';
import { type CustomScene, sanitizeScenes } from '#shared/settings/customScenes.ts';
import { useMoment } from '../../../../components/controls/copying.tsx';
import { DeleteButton, IconButton, MutedText, tellIfFull } from '../../../../components/controls/index.ts';
import { formatNumber, t } from '../../../../i18n/index.ts';
import { apiPostWithToast, apiRequest } from '../../../../services/api.ts';
import { copyScene, newScene } from './edits.ts';
import { VIEWER } from './SceneTrial.tsx';
import { TRIGGERS, type Trigger } from './triggers.ts';

const SENT_MS = 1200;

/**
 * Used by the button in the scene settings and by each test that is sent, so that the window is
 * asked for before the scene is triggered.
 */
export const openSceneWindow = () =>
  apiPostWithToast('POST /api/customscenes/open', { failMessage: t('Could not open the scenes window') });

interface TestProps {
  scene: CustomScene;
  /** Sends what waits to be saved: the overlays play what the app has. */
  saved: () => Promise<boolean>;
  /** Plays it in the editor alone: tests are locked. */
  onTry: () => void;
}

const areTestsLocked = async () => (await apiRequest('GET /api/simulate/status')).productionMode;

function TestButton({ scene, saved, onTry }: TestProps) {
  const [isSent, showSent] = useMoment(SENT_MS);
  const [isBusy, setBusy] = useState(false);

  async function play() {
    // The button is marked busy but not disabled, so a second press still arrives here and has to
    // be ignored.
    if (isBusy) return;
    setBusy(true);
    // A status request that fails counts as locked: the scene then plays in the editor alone and
    // nothing goes to the overlays.
    if (await areTestsLocked().catch(() => true)) onTry();
    else if (await saved()) {
      await openSceneWindow();
      // Sends the scene's id and not its contents, so the latest edits must have reached the app
      // before. If saved() answers false, the test ends without opening the window or sending
      // anything.
      const sent = await apiPostWithToast('POST /api/customscenes/trigger', {
        body: { sceneId: scene.id, eventContext: VIEWER },
        failMessage: t('The test was not sent'),
      });
      if (sent) showSent();
    }
    setBusy(false);
  }

  return (
    <button
      type="button"
      className="ui-btn ui-btn-sm"
      aria-busy={isBusy}
      title={t(
        'Plays the scene in the desktop overlay window (auto-opens it) and broadcasts to any browser source',
      )}
      onClick={play}
    >
      {isSent ? <Check size={13} aria-hidden="true" /> : <Play size={13} aria-hidden="true" />}
      {isSent ? t('Sent') : t('Test')}
    </button>
  );
}

/**
 * A chat command is the user's own text, so it is marked as not to be translated, and an empty one
 * gets a placeholder. The other types show their label from TRIGGERS, which does go through t.
 */
function TriggerChip({ type, chatCommand }: Trigger) {
  const { label, color } = TRIGGERS[type];
  return (
    <span className="scene-trigger">
      <i style={{ background: color }} />
      {type === 'chat_command' ? (
        <span translate="no">{chatCommand || t('cmd')}</span>
      ) : (
        <span>{t(label)}</span>
      )}
    </span>
  );
}

interface SceneListProps {
  scenes: readonly CustomScene[];
  /**
   * Compared by identity with the entries of `scenes`, so it has to come from that same array; a
   * copy would leave no row selected and no tools in view.
   */
  selected: CustomScene | undefined;
  onSelect: (id: string) => void;
  onChange: (scenes: CustomScene[]) => void;
  saved: TestProps['saved'];
  onTry: TestProps['onTry'];
}

export function SceneList({ scenes, selected, onSelect, onChange, saved, onTry }: SceneListProps) {
  // Add passes the length of the list to append, and Duplicate passes index + 1 to put the copy
  // right below its source. In a list of three, a copy of the scene at 1 goes in at 2 and the last
  // one moves to 3. toSpliced makes a new array and leaves the prop untouched.
  function insert(scene: CustomScene, at: number) {
    // A full list stops here, before the list or the selection changes.
    if (tellIfFull(scenes, sanitizeScenes.most)) return;
    onChange(scenes.toSpliced(at, 0, scene));
    onSelect(scene.id);
  }

  return (
    <section>
      <header className="scenes-head">
        <h2 className="ui-section-title">{t('Scenes')}</h2>
        <button
          type="button"
          className="ui-btn-secondary ui-btn-sm"
          title={t('Add scene')}
          onClick={() => insert(newScene(t('Scene {number}', { number: scenes.length + 1 })), scenes.length)}
        >
          <Plus size={13} aria-hidden="true" />
          {t('Add')}
        </button>
      </header>
      {scenes.length === 0 && <MutedText>{t('No scenes yet.')}</MutedText>}
      <ul className="scenes-list">
        {scenes.map((scene, index) => (
          <li key={scene.id} className="scenes-row" data-selected={scene === selected || undefined}>
            <button
              type="button"
              className="scene-pick"
              aria-pressed={scene === selected}
              onClick={() => onSelect(scene.id)}
            >
              <b translate="no" title={scene.name}>
                {scene.name}
              </b>
              <TriggerChip {...scene.trigger} />
              <span className="scenes-count">
                {t('{seconds}s', { seconds: formatNumber(scene.durationMs / 1000) })}
              </span>
            </button>
            {scene === selected && (
              <div className="scene-tools">
                <TestButton key={scene.id} scene={scene} saved={saved} onTry={onTry} />
                <IconButton
                  small
                  icon={Copy}
                  title={t('Duplicate scene')}
                  onClick={() => insert(copyScene(scene), index + 1)}
                />
                <DeleteButton
                  small
                  title={t('Delete scene')}
                  confirmTitle={t('Click again to delete this scene')}
                  onConfirm={() => onChange(scenes.filter(other => other !== scene))}
                />
              </div>
            )}
          </li>
        ))}
      </ul>
    </section>
  );
}
