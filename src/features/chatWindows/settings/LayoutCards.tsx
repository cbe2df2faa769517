/*
 * Draws the controls for where the messages stand in a chat window and how large their parts are.
 * The section picks which window is edited; useWindowFields gives its settings and the helpers
 * that build a control from a field name. An edit goes out through change as a few fields, which
 * are laid over the old settings, and the new values come back with the next render. Scrollback
 * decides which of two sliders is shown: the number of messages on screen when it is off, the
 * number kept when it is on.
 */
import { CollapsibleCard, Field, SectionCard, SelectMenu } from '../../../components/controls/index.ts';
import { t } from '../../../i18n/index.ts';
import { useWindowFields, type WindowCardsProps } from './section.ts';

/** Where the chat stands in its window, and how large its rows are. */
export function LayoutCards({ section }: WindowCardsProps) {
  // The numbers after a slider's label are its lowest and highest value. A step has to land on the
  // values that the hints name: scrollbackMax starts at 50 and goes by 25, so the suggested 200 is
  // the sixth step. Switching scrollback only hides a slider, it writes neither number, so both
  // are still there when the switch goes back.
  const { settings, change, slider, toggle, align } = useWindowFields(section);
  return (
    <>
      <SectionCard title={t('Layout')}>
        <Field label={t('Newest at')}>
          <SelectMenu
            size="md"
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
        {slider('spacing', t('Row spacing'), 0, 40)}
        {toggle(
          'scrollbackEnabled',
          t('Scrollback'),
          t(
            'When on, the window keeps recent messages, and you can scroll back to them. When off, only the newest ones are shown.',
          ),
        )}
        {!settings.scrollbackEnabled &&
          slider('maxVisible', t('Messages shown'), 1, 50, {
            suffix: '',
            hint: t('How many of the newest messages stay on screen.'),
          })}
        {settings.scrollbackEnabled &&
          slider('scrollbackMax', t('Scrollback size'), 50, 1000, {
            step: 25,
            suffix: '',
            hint: t(
              'How many messages are kept to scroll back to. 200 is a comfortable number; raise it to see further back.',
            ),
          })}
      </SectionCard>
      <CollapsibleCard id="windowSizing" title={t('Sizing')} summary={`${settings.baseFontSize} px`}>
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
      </CollapsibleCard>
    </>
  );
}
