/*
 * Renders the row that runs an action as a made-up viewer, with the queue and group settings
 * folded away below it. The viewer, message and platform are local state and leave only through
 * onTest, when Run is pressed. Queue and group are not kept here: each edit goes out at once
 * through onChange as a whole new action. The starting viewer and platform are derived from the
 * action's triggers, and they replace what was entered whenever the derived value changes.
 */
import { Play, SlidersHorizontal } from 'lucide-react';
import { useEffect, useState } from 'react';
import type { SimulatedViewer } from '#shared/contract/actions.ts';
import type { Action } from '#shared/settings/actions.ts';
import { ComboInput, Field, IconButton, SelectMenu } from '../../../components/controls/index.ts';
import { Collapse } from '../../../components/motion/index.ts';
import { t } from '../../../i18n/index.ts';
import { useConnected } from '../../../live/useConnected.ts';
import { platformDescriptor } from '../../../theme/platforms.ts';
import { testPlatform, testUser } from '../sentences.ts';

interface TestBarProps {
  action: Action;
  onTest: (viewer: SimulatedViewer) => void;
  /**
   * Gets a copy of the action with one property replaced. The parent has to store it, because the
   * queue and group controls show what the action prop holds.
   */
  onChange: (action: Action) => void;
  groups: readonly string[];
}

/**
 * Offered whatever the action's triggers are. 'manual' isn't among them because it has a fixed
 * option of its own, labelled None.
 */
const PLATFORMS = ['twitch', 'youtube', 'tiktok', 'kick'];
/** Whom no condition keeps out. */
const SUPPORTER = { role: 'broadcaster', isFollower: true, isSubscriber: true };

/** Runs the action as if a viewer had set it off, and holds what is rarely changed. */
export function TestBar({ action, onTest, onChange, groups }: TestBarProps) {
  const likely = testPlatform(action.triggers, useConnected());
  const likelyUser = testUser(action.triggers);
  const [user, setUser] = useState(likelyUser);
  const [text, setText] = useState('');
  const [platform, setPlatform] = useState(likely);
  const [isMore, setMore] = useState(false);
  // useState reads its argument on the first render only, so a later guess has to be carried over
  // here. A platform picked by hand stays until the guess itself changes.
  useEffect(() => setPlatform(likely), [likely]);
  // Edits of the action that leave likelyUser the same keep the typed name; a different guess
  // replaces it.
  useEffect(() => setUser(likelyUser), [likelyUser]);

  const waits = t('Waits for other actions in this queue');
  // A platform outside the fixed four is appended, so that the menu has an entry for its current
  // value. That makes five ids besides None; once one of the four is chosen, the extra one is gone
  // from the list.
  const offered =
    PLATFORMS.includes(platform) || platform === 'manual' ? PLATFORMS : [...PLATFORMS, platform];
  return (
    <div className="action-test">
      <div className="sd-line">
        <span className="ui-label">{t('Test as')}</span>
        <input
          className="ui-input"
          aria-label={t('Test viewer name')}
          title={t('Who the test pretends to be')}
          placeholder={t('Viewer name')}
          value={user}
          onChange={({ target }) => setUser(target.value)}
        />
        <input
          className="ui-input"
          aria-label={t('Test chat message')}
          placeholder={t('Chat message (optional)')}
          value={text}
          onChange={({ target }) => setText(target.value)}
        />
        <span
          title={t(
            "Which platform the test pretends to come from. Replies set to 'Same as trigger' go there.",
          )}
        >
          <SelectMenu
            size="md"
            ariaLabel={t('Test platform')}
            value={platform}
            onChange={setPlatform}
            options={[
              ...offered.map(id => ({ value: id, label: platformDescriptor(id).label })),
              { value: 'manual', label: t('None') },
            ]}
          />
        </span>
        <button
          type="button"
          className="ui-btn"
          title={t('Run this action now with the test viewer and message')}
          onClick={() => {
            // A name of nothing but spaces counts as empty and falls back to the guess.
            const viewer = user.trim() || likelyUser;
            // Spreading an empty string adds no properties, so a run without a viewer name carries
            // no role and no follower or subscriber flags.
            onTest({ user: viewer, text, platform, ...(viewer && SUPPORTER) });
          }}
        >
          <Play size={14} aria-hidden="true" />
          {t('Run')}
        </button>
        <IconButton
          icon={SlidersHorizontal}
          iconSize={15}
          title={t('Queue and group')}
          ariaLabel={t('Queue and group settings')}
          aria-expanded={isMore}
          onClick={() => setMore(!isMore)}
        />
      </div>
      <Collapse show={isMore} gap={12}>
        <div className="step-fields">
          <Field
            label={t('Queue')}
            hint={t('Actions in the same queue wait for each other instead of overlapping')}
          >
            <SelectMenu
              size="md"
              value={action.queue || 'concurrent'}
              onChange={queue => onChange({ ...action, queue })}
              options={[
                { value: 'concurrent', label: t('None: run right away') },
                { value: 'default', label: t('General queue'), hint: waits },
                { value: 'alerts', label: t('Alerts queue'), hint: waits },
                { value: 'tts', label: t('TTS queue'), hint: waits },
              ]}
            />
          </Field>
          <Field label={t('Group')} hint={t('Actions with the same group are listed together')}>
            <ComboInput
              value={action.group ?? ''}
              onChange={group => onChange({ ...action, group })}
              options={groups}
              placeholder={t('Ungrouped')}
            />
          </Field>
        </div>
      </Collapse>
    </div>
  );
}
