/*
 * Edits the overlay part of the polls settings: colors, sizes and what the card shows. The color
 * fields, sliders, toggles and the reset all go through edit, which lays the changed fields over
 * the current look and hands the result to change.
 */
import { DEFAULTS, type Settings } from '#shared/settings/index.ts';
import { LookEditor, lookFields } from '../../../components/look/index.ts';
import { t } from '../../../i18n/index.ts';
import { useSection } from '../page/useSection.ts';

type Look = Settings['polls']['overlay'];

/** How every poll looks on stream. */
export function PollLookEditor() {
  // The section holds the voting settings and saved polls as well; only its overlay is written
  // here.
  const { section, change } = useSection('polls');
  const look = section.overlay;
  // Spreading look first keeps the fields nobody touched: edit({ width: 300 }) sends the full
  // overlay with just the width replaced. Reset uses the same path with the default fields.
  const edit = (fields: Partial<Look>) => change({ overlay: { ...look, ...fields } });
  const { slider, toggle } = lookFields(look, edit);
  return (
    <LookEditor
      id="pollsLook"
      look={look}
      onChange={edit}
      hint={t('How the poll card looks on stream. The preview beside this page shows each change.')}
      themeKeys={{ plate: 'bgColor', accent: 'fillColor', text: 'textColor' }}
      colors={[
        {
          key: 'fillColor',
          label: t('Bar color'),
          hint: t('Twitch predictions keep their own blue and pink.'),
        },
        { key: 'bgColor', label: t('Card background') },
        { key: 'textColor', label: t('Text color') },
      ]}
      onReset={() => edit(DEFAULTS.settings.polls.overlay)}
      after={
        <>
          {toggle('showVoteCounts', t('Show vote counts'), t('Beside each percentage, like 62% (31).'))}
          {toggle(
            'highlightLeader',
            t("Highlight who's ahead"),
            t(
              "While voting is open, outline the leading answer and dim the rest. Off: no hint until it ends, so viewers don't just pile on.",
            ),
          )}
        </>
      }
    >
      {slider('fontSize', t('Text size'), 10, 32)}
      {slider('width', t('Width'), 240, 900, { step: 10 })}
      {slider('borderRadius', t('Corner roundness'), 0, 32)}
    </LookEditor>
  );
}
