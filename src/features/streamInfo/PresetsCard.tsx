/*
 * Shows the saved setups and applies or deletes them. Applying hands the preset to the shared
 * stream info state, which fills the fields, sets which platforms have their own title and sends
 * it all; what came of it is shown under that preset. Deleting only writes the shortened list back
 * to the settings.
 */
import { useState } from 'react';
import type { StreamInfoPreset } from '#shared/settings/streamInfo.ts';
import { DeleteButton, SectionCard, type Told, ToldLine } from '../../components/controls/index.ts';
import { formatList } from '../../i18n/formatList.ts';
import { t, tp } from '../../i18n/index.ts';
import { useAppWindow, useSetting } from '../../live/index.tsx';
import { TITLE_PLATFORMS } from './standing.ts';
import { namesOf, type StreamInfoState } from './useStreamInfo.ts';

/**
 * Empty parts drop out before joining: a title "Night" without a category and with two tags reads
 * "Night · 2 tags". A preset may have no tags at all, hence the default.
 */
function summaryOf({ title, category, tags = [], overrides }: StreamInfoPreset) {
  // Filtering the platform list, not the preset's keys, keeps the names in the page's order.
  const own = TITLE_PLATFORMS.filter(id => overrides[id]);
  return [
    title,
    category,
    tags.length > 0 && tp(tags.length, '{count} tag', '{count} tags'),
    own.length > 0 && t('own title on {names}', { names: formatList(namesOf(own)) }),
  ]
    .filter(Boolean)
    .join(' · ');
}

/** Setups that one click brings to every platform. */
export function PresetsCard({ state }: { state: StreamInfoState }) {
  const { updateNestedSetting } = useAppWindow();
  const { presets } = useSetting('streamInfo');
  // One slot for the whole list: the id ties the message to its preset, and applying another one
  // moves it there.
  const [last, setLast] = useState<(Told & { id: string }) | null>(null);

  async function apply({ id, title, category, tags, overrides }: StreamInfoPreset) {
    setLast({ id, ok: true, text: t('Applying…') });
    // A failed request comes back as an answer with ok false, so it needs no catch here. Undefined
    // tags are left out of the request.
    const { ok, text } = await state.applySaved({ title, category, tags }, overrides);
    // The fields were filled before sending, so they keep the preset even after a refusal, and the
    // message says so.
    setLast({
      id,
      ok,
      text: ok ? text : t('Put in the fields above, not applied yet. {reason}', { reason: text }),
    });
  }

  // The apply button is not disabled while something is being sent; it ignores the click instead.
  // The flag is shared, so an apply started elsewhere on the page blocks it too.
  return (
    <SectionCard
      title={t('Presets')}
      hint={t(
        'One-click go-live setups per game. Applying a preset pushes it straight to the platforms switched on above.',
      )}
    >
      {presets.length === 0 ? (
        <p className="sd-hint">{t('No presets yet. Fill in the fields above and click "Save as preset".')}</p>
      ) : (
        <ul className="sd-list">
          {presets.map(preset => (
            <li key={preset.id} className="sd-well sd-line info-preset">
              <div>
                <b dir="auto">{preset.name}</b>
                <span className="sd-hint" dir="auto">
                  {summaryOf(preset)}
                </span>
                <ToldLine told={last?.id === preset.id ? last : null} />
              </div>
              <button
                type="button"
                className="ui-btn-secondary ui-btn-sm"
                aria-busy={state.isApplying || undefined}
                onClick={() => state.isApplying || apply(preset)}
              >
                {t('Apply')}
              </button>
              <DeleteButton
                small
                title={t('Delete preset')}
                confirmTitle={t('Click again to delete "{name}"', { name: preset.name })}
                onConfirm={() =>
                  updateNestedSetting(
                    'streamInfo',
                    'presets',
                    presets.filter(({ id }) => id !== preset.id),
                  )
                }
              />
            </li>
          ))}
        </ul>
      )}
    </SectionCard>
  );
}
