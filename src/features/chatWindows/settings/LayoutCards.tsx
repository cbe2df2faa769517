import { Field, SectionCard, SegmentedControl } from '../../../components/controls/index.ts';
import { t } from '../../../i18n/index.ts';
import { useWindowFields, type WindowCardsProps } from './section.ts';

/** Where the chat stands in its window, and how large its rows are. */
export function LayoutCards({ section }: WindowCardsProps) {
  const { settings, change, slider, toggle, align } = useWindowFields(section);
  return (
    <>
      <SectionCard title={t('Layout')}>
        <Field label={t('Newest at')}>
          <SegmentedControl
            value={settings.newestPosition}
            onChange={newestPosition => change({ newestPosition })}
            options={[
              { value: 'bottom', label: t('Bottom (push older up)') },
              { value: 'top', label: t('Top (push older down)') },
            ]}
          />
        </Field>
        {align('alignment', t('Alignment'))}
        {slider('edgeX', t('Edge X'), 0, 400)}
        {slider('edgeY', t('Edge Y'), 0, 400)}
        {slider('width', t('Chat stack width'), 240, 1600, {
          step: 10,
          hint: t(
            "Max pixel width of the message column. Independent from the VR window size: if this is larger than the window, it's clipped to the window. Shrink below the window width for a narrower chat.",
          ),
        })}
        {slider('maxVisible', t('Messages shown'), 1, 50, {
          suffix: '',
          hint: t(
            'How many messages stay on screen when scrollback is OFF. With scrollback ON, every retained message renders and the visible count is determined by your window height + font size.',
          ),
        })}
        {slider('spacing', t('Row spacing'), 0, 40)}
        {toggle(
          'scrollbackEnabled',
          t('Scrollback'),
          t(
            "When on, the overlay keeps recent messages in memory and lets you wheel-scroll up to see history. When off, only the newest 'Messages shown' are kept (legacy behavior).",
          ),
        )}
        {settings.scrollbackEnabled &&
          slider('scrollbackMax', t('Scrollback size'), 50, 1000, {
            step: 25,
            suffix: '',
            hint: t(
              'Max messages kept for scrollback. Higher = more history, slightly heavier DOM. 200 is a comfortable default; raise for long streams or if you want to see way back. Each rendered row costs a few μs of style work.',
            ),
          })}
      </SectionCard>
      <SectionCard title={t('Sizing')}>
        {slider('baseFontSize', t('Message text'), 10, 64)}
        {slider('usernameFontSize', t('Username size'), 10, 64)}
        {slider('avatarSize', t('Avatar size'), 0, 120, { step: 2 })}
        {slider('paddingX', t('Padding X'), 0, 40)}
        {slider('paddingY', t('Padding Y'), 0, 40)}
        {slider('borderRadius', t('Corner radius'), 0, 999, {
          hint: t('Set to 999 for a fully rounded capsule'),
        })}
        {slider('gigantifyScale', t('Giant emote size'), 1, 8, {
          step: 0.5,
          suffix: '×',
          hint: t("When a viewer uses Twitch's Gigantify an Emote, how many times bigger it shows."),
        })}
      </SectionCard>
    </>
  );
}
