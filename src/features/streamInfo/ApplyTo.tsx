/*
 * Shows which platforms an edit will reach and lets the user switch them on or off. The platforms
 * come already sorted into groups from the shared editor state; this part only draws them, stores
 * a changed choice in the settings, and explains the blocked and signed-out ones.
 */
import { platformLabel } from '#shared/platforms/list.ts';
import { Field, PlatformTogglePills } from '../../components/controls/index.ts';
import { formatList } from '../../i18n/formatList.ts';
import { t } from '../../i18n/index.ts';
import { useAppWindow, useSetting } from '../../live/index.tsx';
import { tell } from '../../services/pageEvents.ts';
import { namesOf, type StreamInfoState } from './useStreamInfo.ts';

/** The platforms that an edit goes to, and what keeps it from the others. */
export function ApplyTo({ state }: { state: StreamInfoState }) {
  const { updateNestedSetting } = useAppWindow();
  // The stored choice serves only as the base for a change, so that platforms the user did not
  // touch keep theirs. Which pills are lit follows from targets instead.
  const { applyTo } = useSetting('streamInfo');
  const { blocks, hasPlatform } = state;
  // Blocked platforms keep a pill that can't be pressed, and each gets a line with its reason.
  // Signed-out ones share a single line and a button that asks for the connections to open.
  const { shown, blocked, signedOut, targets } = state.standing;
  const names = formatList(namesOf(signedOut), 'or');
  return (
    <Field label={t('Apply to')}>
      {shown.length > 0 && (
        <PlatformTogglePills
          keys={shown}
          disabledKeys={blocked}
          value={Object.fromEntries(targets.map(id => [id, true]))}
          onChange={change => updateNestedSetting('streamInfo', 'applyTo', { ...applyTo, ...change })}
        />
      )}
      {blocked.map(id => (
        <span key={id} className="sd-hint">
          {t('{name}: {why}', { name: platformLabel(id), why: blocks?.[id]?.reason ?? '' })}
        </span>
      ))}
      {signedOut.length > 0 && (
        <div className="sd-line">
          <span className="sd-hint">
            {hasPlatform
              ? t('Sign in to {names} in Platforms to apply there too.', { names })
              : t('Sign in to {names} in Platforms to apply this (a channel name alone only reads chat).', {
                  names,
                })}
          </span>
          <button
            type="button"
            className="ui-btn-secondary ui-btn-sm"
            onClick={() => tell('sendaro:open-connections')}
          >
            {t('Platforms')}
          </button>
        </div>
      )}
      {targets.includes('youtube') && (
        <span className="sd-hint">
          {t('YouTube takes the title only. Its game and tags are set in YouTube Studio.')}
        </span>
      )}
    </Field>
  );
}
