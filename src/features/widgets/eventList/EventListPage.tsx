/*
 * Lets the streamer choose which kinds of supporters the list shows, how many rows it has and how
 * it looks. The controls read one settings section and write back through the same `change`, each
 * passing only the fields it alters. `lookFields` builds the sliders, toggles and choices from
 * that same pair. The page also shows how much the list holds, the address for the browser source,
 * and test buttons that are dimmed by the same `isOff` rule that unticks a kind.
 */
import { EVENT_FILTERS } from '#shared/eventFilters.ts';
import { DEFAULTS } from '#shared/settings/index.ts';
import { Field, SectionCard, SwitchRow, Tick } from '../../../components/controls/index.ts';
import { LookEditor, lookFields, SourceCard } from '../../../components/look/index.ts';
import { TEST_EVENTS, TestBar } from '../../../components/testMode/index.ts';
import { comma, t } from '../../../i18n/index.ts';
import { useSection } from '../page/useSection.ts';
import { useStreamStart } from '../page/useStreamStart.ts';
import { ListStatus } from './ListStatus.tsx';

/** One test of each kind. What the list hides is sent as well, for the alerts. */
function Tests({ isOff }: { isOff: (type: string) => boolean }) {
  // Only kinds that are switched off and also have a test button are named in the note. A hidden
  // kind without a test is left out, since no button would puzzle anyone.
  const off = EVENT_FILTERS.filter(({ key }) => isOff(key) && TEST_EVENTS.some(({ type }) => type === key));
  // `type` is taken out of each test and used for dimming alone; the remaining fields go to the
  // bar unchanged. A dimmed test still carries all it had.
  return (
    <TestBar
      what={t('the test event')}
      tests={TEST_EVENTS.map(({ type, ...test }) => ({
        ...test,
        dimmed: isOff(type),
        title: t(
          'Send a test {what}. While tests are unlocked it runs like a real one, so alerts react too.',
          { what: t(test.label) },
        ),
      }))}
      note={
        off.length > 0 && (
          <p className="sd-hint">
            {t("Switched off under Show, so their tests don't appear in the list: {names}.", {
              names: off.map(({ label }) => t(label)).join(comma()),
            })}
          </p>
        )
      }
    />
  );
}

/** Which supporters the list shows, and how it looks. */
export default function EventListPage() {
  const { section, change } = useSection('eventList');
  const streamStart = useStreamStart();
  const { slider, toggle, choice } = lookFields(section, change);
  // `types` and `max` are needed again on reset, where the defaults are spread first and these
  // two, with `clearOnStreamStart`, are written over them. That order matters: reversed, resetting
  // the look would also change what the list shows.
  const { types, max, bgOpacity } = section;
  // A kind that is missing from `types` counts as shown, the same rule as in `wantedRows`. With `{
  // raid: false }`, raids are off and cheers are on. Each tick writes the whole `types` object
  // with one key changed, so the other choices survive.
  const isOff = (type: string) => types[type] === false;
  // The same test as in the overlay. At 0 the overlay uses neither plate color nor corner radius,
  // so both controls disappear here.
  const hasPlate = bgOpacity > 0;
  return (
    <>
      <SectionCard
        title={t('Event list')}
        hint={t(
          'The latest follows, subs, gifts, cheers, tips and raids from every platform in one list, newest on top.',
        )}
      >
        <Field label={t('Show')}>
          <div className="sd-ticks">
            {EVENT_FILTERS.map(({ key, label }) => (
              <Tick
                key={key}
                label={t(label)}
                checked={!isOff(key)}
                onChange={on => change({ types: { ...types, [key]: on } })}
              />
            ))}
          </div>
        </Field>
        {slider('max', t('Rows shown'), 1, 15, { suffix: '' })}
        <SwitchRow
          label={t('Empty the list when a stream starts')}
          hintInline={
            section.clearOnStreamStart
              ? streamStart
              : t('Off keeps the last events on screen between streams.')
          }
          checked={section.clearOnStreamStart}
          onChange={clearOnStreamStart => change({ clearOnStreamStart })}
        />
        <ListStatus max={max} />
      </SectionCard>
      <LookEditor
        id="eventListLook"
        look={section}
        onChange={change}
        themeKeys={{ plate: 'bgColor', accent: 'accentColor', text: 'textColor' }}
        colors={[
          { key: 'textColor', label: t('Text color') },
          { key: 'accentColor', label: t('Amount color'), hint: t('Bits, coins and tip amounts.') },
          ...(hasPlate ? [{ key: 'bgColor', label: t('Plate color') }] : []),
        ]}
        onReset={() =>
          change({
            ...DEFAULTS.settings.eventList,
            max,
            types,
            clearOnStreamStart: section.clearOnStreamStart,
          })
        }
      >
        {slider('fontSize', t('Text size'), 12, 64)}
        {choice('align', t('Align'), [
          { value: 'left', label: t('Left') },
          { value: 'center', label: t('Centre') },
          { value: 'right', label: t('Right') },
        ])}
        {toggle('showPlatform', t('Platform dot'), t("A dot in the platform's color before each name."))}
        {slider('bgOpacity', t('Plate behind each row'), 0, 100, {
          step: 5,
          suffix: '%',
          hint: t('0 leaves the text floating with a shadow.'),
        })}
        {hasPlate && slider('borderRadius', t('Corner roundness'), 0, 32)}
      </LookEditor>
      <SourceCard
        address="/?view=eventlist"
        hint={t('Make the source as tall as the rows you show; the list grows down from the top.')}
      />
      <Tests isOff={isOff} />
    </>
  );
}
