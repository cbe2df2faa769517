/*
 * Tells which profile the settings on a page belong to. For chat it lists what the chosen profile
 * sets differently, each as a chip that removes that override, with a button that removes them
 * all. Pages whose settings hold for every profile get a plain note instead. Both components find
 * the chosen profile by its id and draw nothing when no profile has it.
 */
import { RotateCcw } from 'lucide-react';
import { isList, isNumber, isObject, isSwitch, isText, type Members } from '#shared/settings/rules.ts';
import { Notice, SectionCard, StatusPill } from '../components/controls/index.ts';
import { askConfirm } from '../components/layers/index.ts';
import { t, tp } from '../i18n/index.ts';
import { useAppWindow, useLive, useSetting } from '../live/index.tsx';

const LONGEST = 24;

/** A setting's value in as little room as a chip has. */
function shortValue(value: unknown): string {
  if (isSwitch(value)) return value ? t('on') : t('off');
  if (isNumber(value)) return String(value);
  // A text of 24 characters stays whole; one of 25 is cut to its first 21 and the ellipsis, 22 in
  // all.
  if (isText(value)) return value.length > LONGEST ? `${value.slice(0, LONGEST - 3)}…` : value;
  // For a list only its length counts: three entries give [3].
  if (isList(value)) return `[${value.length}]`;
  // Also catches undefined, as for a key that the global settings do not hold.
  if (!isObject(value)) return '-';
  const entries = Object.values(value);
  // How many of the values are on or filled, of all: { a: true, b: false, c: 0 } gives 1/3.
  return `${entries.filter(Boolean).length}/${entries.length}`;
}

/** Pages whose settings hold for every overlay, whatever profile is being edited. */
const SHARED_TABS = ['sounds', 'censor'];

const SharedNote = ({ name }: { name: string }) => (
  <Notice>
    {t('This page has no settings of its own for “{name}”: what you change here holds for every profile.', {
      name,
    })}
  </Notice>
);

/** A music profile shapes the overlay; who may ask for songs is one answer for all of them. */
export function SharedMusicNote({ tab }: { tab: string }) {
  const chosen = useLive('profiles', ({ music }) => music);
  // Undefined when the chosen id fits no profile, and then there is no note.
  const profile = useSetting('musicProfiles').find(({ id }) => id === chosen);
  // On the musicOverlay tab the note would be untrue, as that is where a music profile has
  // settings of its own. A profile without a label goes by its id.
  return profile && tab !== 'musicOverlay' ? <SharedNote name={profile.label || profile.id} /> : null;
}

/** What the chat profile that is being edited does differently, and the way back. */
export function ProfileOverridesCard({ tab }: { tab: string }) {
  const { removeProfileOverride } = useAppWindow();
  // The whole settings, not a part of them: any key may be overridden, and its chip shows the
  // global value too.
  const settings = useLive('settings');
  const chosen = useLive('profiles', ({ chat }) => chat);
  const profile = settings.chatProfiles.find(({ id }) => id === chosen);
  // Hooks must run in the same order at every drawing, so this and the next return stay below
  // them.
  if (!profile) return null;
  if (SHARED_TABS.includes(tab)) return <SharedNote name={profile.name || profile.id} />;
  // Sorted by name, so that the chips do not depend on the order in which the overrides were made.
  // Object.keys gives a new array, so the profile itself is not reordered.
  const keys = Object.keys(profile.overrides).sort();
  const count = keys.length;

  async function resetAll() {
    const yes = await askConfirm({
      title: tp(count, 'Reset {count} override to global?', 'Reset {count} overrides to global?'),
      body: t('This profile will follow the Global settings for everything again.'),
      confirmLabel: t('Reset all'),
      danger: true,
    });
    // Without a key this removes every override, while a chip passes its own key. Nothing happens
    // when the question is answered with no.
    if (yes) removeProfileOverride();
  }

  return (
    <SectionCard
      title={
        <>
          {t('Overrides on “{name}”', { name: profile.name || profile.id })}{' '}
          <StatusPill dot={false}>{count}</StatusPill>
        </>
      }
    >
      {count === 0 ? (
        <p className="sd-hint">
          {t(
            'No overrides set yet: this profile inherits everything from Global. Edit any setting below to add a profile-specific override.',
          )}
        </p>
      ) : (
        <>
          <div className="sd-line">
            {keys.map(key => {
              const own = shortValue(profile.overrides[key]);
              // Three lines of a tooltip: the profile's value, the global one that would hold
              // after a click, and what the click does.
              const hint = [
                t('Profile: {value}', { value: own }),
                t('Global: {value}', { value: shortValue((settings as Members)[key]) }),
                t('Click to reset to global.'),
              ].join('\n');
              // The setting's name is unique among the overrides, so React can tell the chips
              // apart when one goes.
              return (
                <button
                  key={key}
                  type="button"
                  className="sd-chip"
                  title={hint}
                  onClick={() => removeProfileOverride(key)}
                >
                  <b>{key}</b> = {own}
                  <RotateCcw size={11} aria-hidden="true" />
                </button>
              );
            })}
          </div>
          <button
            type="button"
            className="ui-btn-danger ui-btn-sm"
            title={t('Remove every override on this profile so it inherits from Global for everything.')}
            onClick={resetAll}
          >
            {t('Reset all to global')}
          </button>
        </>
      )}
    </SectionCard>
  );
}
