/*
 * Lists the sources as cards of addresses to copy, below the notes on how to begin. `Cards` takes
 * `SOURCE_CARDS`, drops the links that aren't offered and the cards left empty by that, and draws
 * the rest in one or two columns, or just the first card on a first visit. Each link becomes a
 * row, and a few addresses get something extra there: profiles, a note, a button or further links.
 */
import './sources.css';
import { type ReactNode, type RefObject, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { hasOverlay } from '../../../boot/views.ts';
import { SectionCard } from '../../../components/controls/index.ts';
import { CopyUrlRow } from '../../../components/look/index.ts';
import { isNewUserWithoutOverlay } from '../../../components/onboarding/index.ts';
import { isSourceRun, SOURCE_RUN_OVERLAYS } from '../../../experimental.ts';
import { t } from '../../../i18n/index.ts';
import { useSetting } from '../../../live/index.tsx';
import { useStreamAppWords } from '../../../live/useStreamAppWords.ts';
import { PC_ORIGIN } from '../../../services/address.ts';
import { apiPostWithToast } from '../../../services/api.ts';
import { useAppInfo } from '../../../services/appInfo.ts';
import { listen } from '../../../services/pageEvents.ts';
import { sourceAdvice } from '../../speech/index.ts';
import { ChatLinks } from './ChatLinks.tsx';
import { DockWidgetLinks } from './DockWidgetLinks.tsx';
import { HowToBegin } from './HowToBegin.tsx';
import {
  CHAT_ADDRESS,
  DOCK_WIDGETS,
  DOCKS_ADDRESS,
  MUSIC_ADDRESS,
  SOURCE_CARDS,
  type SourceCard,
  type SourceLink,
  SPEECH_ADDRESS,
  VR_CHAT_ADDRESS,
} from './links.ts';
import { Still } from './Still.tsx';
import { VrChatNote } from './VrChatNote.tsx';

/**
 * In CSS pixels, and of the page's own box, not of the window.
 */
const TWO_COLUMNS = 1000;

/** Whether the page has room for two columns. The navigation beside it comes and goes. */
function useIsWide(box: RefObject<HTMLElement | null>) {
  const [wide, setWide] = useState(false);
  // A layout effect, so the first measurement counts before the browser paints. In a plain effect
  // a wide page could show one column for a moment and then jump to two.
  useLayoutEffect(() => {
    const page = box.current;
    if (!page) return;
    const measure = () => setWide(Math.round(page.clientWidth) >= TWO_COLUMNS);
    measure();
    // Watches the element, whose width can change while the window keeps its size.
    const sizes = new ResizeObserver(measure);
    sizes.observe(page);
    return () => sizes.disconnect();
  }, [box]);
  return wide;
}

/** The music profiles follow the main source. */
function MusicLinks() {
  // Without music profiles this draws nothing. One without a label is called by its id, which is
  // also what its address carries.
  return useSetting('musicProfiles').map(({ id, label }) => (
    <CopyUrlRow
      key={id}
      label={t('Now playing: {name}', { name: label || id })}
      hint={t('A music profile. Change it in Music, Overlay.')}
      url={`${PC_ORIGIN}/?view=nowplaying&musicProfile=${encodeURIComponent(id)}`}
    />
  ));
}

const DocksButton = () => (
  <button
    type="button"
    className="ui-btn-ghost ui-btn-sm"
    title={t('Open in a second window')}
    onClick={() =>
      apiPostWithToast('POST /api/docks/open', { failMessage: t('Could not open the docks window') })
    }
  >
    {t('Open')}
  </button>
);

function LinkRow({ link }: { link: SourceLink }) {
  const words = useStreamAppWords();
  const { address } = link;
  // The address of a single dock widget is this one with `&only=` and the widget's name added, so
  // `DOCKS_ADDRESS` has to carry a query already.
  const url = PC_ORIGIN + address;
  // The chat overlay has profiles to add and edit, so a component of its own draws its row. The
  // return stands after the hook, which has to run for every link.
  if (address === CHAT_ADDRESS) return <ChatLinks link={link} />;

  return (
    <>
      <CopyUrlRow
        still={<Still of={address} />}
        label={t(link.label)}
        hint={t(link.hint, { app: words.name })}
        url={url}
        note={address === VR_CHAT_ADDRESS && <VrChatNote />}
        tip={address === SPEECH_ADDRESS ? sourceAdvice(words) : undefined}
        extra={address === DOCKS_ADDRESS && <DocksButton />}
      />
      {address === MUSIC_ADDRESS && <MusicLinks />}
      {address === DOCKS_ADDRESS && (
        <DockWidgetLinks widgets={DOCK_WIDGETS} urlOf={widget => `${url}&only=${widget}`} />
      )}
    </>
  );
}

function Card({ card: { title, hint, links } }: { card: SourceCard }) {
  const { name } = useStreamAppWords();
  return (
    <SectionCard title={t(title)} hintInline={hint && t(hint, { app: name })}>
      <ul className="source-list">
        {links.map(link => (
          <LinkRow key={link.address} link={link} />
        ))}
      </ul>
    </SectionCard>
  );
}

function Cards() {
  // Both layouts below have this ref on the same outer `div`. React therefore keeps the element
  // when the first visit ends, and the observer in `useIsWide`, which is set up once, goes on
  // watching the right one.
  const page = useRef<HTMLDivElement>(null);
  const isWide = useIsWide(page);
  const sourceRun = isSourceRun(useAppInfo());
  // The function is handed over, not called: React asks it for the first render alone, so a later
  // change of its answer doesn't rearrange the page.
  const [isFirstVisit, setFirstVisit] = useState(isNewUserWithoutOverlay);
  // Does the same as the button "More sources". What `listen` returns is passed on to React as the
  // clean-up.
  useEffect(() => listen('sendaro:look-inside', () => setFirstVisit(false)), []);

  const isOffered = ({ address }: SourceLink) => {
    // Cuts off the leading slash: `/?view=poll` becomes `?view=poll`, and `view` is `poll`. An
    // address such as `/?obs=tts` has no `view`.
    const view = new URLSearchParams(address.slice(1)).get('view') ?? '';
    // `hasOverlay` has to agree in either case. Being in `SOURCE_RUN_OVERLAYS` hides a link unless
    // this is a source run.
    return hasOverlay(address.slice(1)) && (sourceRun || !SOURCE_RUN_OVERLAYS.has(view));
  };
  // The links are filtered before the cards, so that a card whose links are all held back goes
  // too, instead of leaving a bare title. The spread makes copies, and `SOURCE_CARDS` stays whole.
  const cards = SOURCE_CARDS.map(card => ({ ...card, links: card.links.filter(isOffered) })).filter(
    ({ links }) => links.length > 0,
  );
  const draw = (shown: readonly SourceCard[]): ReactNode =>
    shown.map(card => <Card key={card.title} card={card} />);

  // With a single card there would be nothing behind "More sources", so the usual layout is drawn
  // at once.
  if (isFirstVisit && cards.length > 1) {
    return (
      <div ref={page} className="sources">
        <div>
          {draw(cards.slice(0, 1))}
          <div className="sd-line">
            <button type="button" className="ui-btn-secondary" onClick={() => setFirstVisit(false)}>
              {t('More sources')}
            </button>
            <span className="sd-hint">
              {t('Alerts, goals, timers, TTS and docks. You can add them any time.')}
            </span>
          </div>
        </div>
      </div>
    );
  }
  // Two columns need something on both sides. Otherwise `cards` is drawn in one, in its own order
  // and not left before right.
  const left = cards.filter(card => card.left);
  const right = cards.filter(card => !card.left);
  return (
    <div ref={page} className="sources">
      {isWide && left.length > 0 && right.length > 0 ? (
        <>
          <div>{draw(left)}</div>
          <div>{draw(right)}</div>
        </>
      ) : (
        <div>{draw(cards)}</div>
      )}
    </div>
  );
}

/** Every overlay as an address to paste into the streaming program. */
export default function ObsSourcesPage() {
  return (
    <>
      <HowToBegin />
      <Cards />
    </>
  );
}
