// Controls that the pages of many overlays share, each with what it reports.
import { type ReactNode, useState } from 'react';
import { createRoot } from 'react-dom/client';
import { DEFAULTS } from '#shared/settings/index.ts';
import { CommandRow } from '../../src/components/controls/index.ts';
import { Toaster, TooltipLayer } from '../../src/components/layers/index.ts';
import { LookEditor } from '../../src/components/look/index.ts';
import type { ConfigProfile } from '../../src/features/chat/profiles/lists.ts';
import { ProfilePicker } from '../../src/features/chat/profiles/ProfilePicker.tsx';
import { StyleGallery } from '../../src/features/chat/settings/StyleGallery.tsx';
import { BadgeTintEditor } from '../../src/features/chatWindows/settings/BadgeTintEditor.tsx';
import { HiddenUsersList, RedeemHideList } from '../../src/features/chatWindows/settings/HideLists.tsx';
import { startLanguage } from '../../src/i18n/index.ts';
import '../../src/styles/index.css';
import './controls/sheet.css';

// Set before the first render, so that styles which depend on the surface hold from the start.
document.documentElement.dataset.surface = 'app';
await startLanguage('en', []);

/**
 * Prints the state as JSON beside the control, so a test can read what was reported. The label
 * turns the section into a named region to search in. Null stays visible in the output, while keys
 * set to undefined drop out.
 */
const Part = ({ name, state, children }: { name: string; state: unknown; children: ReactNode }) => (
  <section aria-label={name} style={{ width: 328 }}>
    {children}
    <output>{JSON.stringify(state)}</output>
  </section>
);

/**
 * Choosing and peeking are kept apart: a peek changes only the printed value, and the gallery
 * still gets the chosen style in its settings.
 */
function Gallery() {
  const [chatStyle, choose] = useState('default');
  const [peeked, peek] = useState<string | null>(null);
  return (
    <Part name="gallery" state={{ chatStyle, peeked }}>
      <StyleGallery settings={{ ...DEFAULTS.settings, chatStyle }} onChoose={choose} onPeek={peek} />
    </Part>
  );
}

/**
 * The editor reports only the fields that changed, and they are merged over the present look. A
 * reset replaces the whole look with values unlike the starting ones (Nunito instead of Outfit),
 * so it can be told from doing nothing. The theme keys and the colour keys name fields of this
 * look and must change along with them.
 */
function Look() {
  const [look, setLook] = useState({ fontFamily: 'Outfit', bgColor: '#11111180', fillColor: '#e5e7eb' });
  return (
    <Part name="look" state={look}>
      <LookEditor
        id="look"
        look={look}
        onChange={patch => setLook({ ...look, ...patch })}
        themeKeys={{ plate: 'bgColor', accent: 'fillColor' }}
        colors={[
          { key: 'fillColor', label: 'Bar color' },
          { key: 'bgColor', label: 'Background', hint: 'Behind the bar' },
        ]}
        onReset={() => setLook({ fontFamily: 'Nunito', bgColor: '#000000', fillColor: '#ffffff' })}
      />
    </Part>
  );
}

/**
 * Starts with the first profile selected and a second one without a label. The picker hands back
 * the whole list on a change, while the selection is a state of its own that may be null. The
 * address gets a profile only for a non-empty id: profile-3 gives
 * /?view=nowplaying&musicProfile=profile-3, and null gives /?view=nowplaying.
 */
function Profiles() {
  const [profiles, setProfiles] = useState<ConfigProfile[]>([
    { id: 'profile-3', label: 'Big' },
    { id: 'profile-4', label: '' },
  ]);
  const [editingId, select] = useState<string | null>('profile-3');
  return (
    <Part name="profiles" state={{ editingId, profiles }}>
      <ProfilePicker
        title="Music profiles"
        profiles={profiles}
        editingId={editingId}
        onSelect={select}
        onChange={setProfiles}
        section="nowPlaying"
        config={{ size: 2 }}
        addressOf={id => `/?view=nowplaying${id ? `&musicProfile=${encodeURIComponent(id)}` : ''}`}
      />
    </Part>
  );
}

/**
 * The state's fields are spread into the row as props, so their names have to match what
 * CommandRow takes. Each callback replaces one field and keeps the other two.
 */
function Command() {
  const [command, setCommand] = useState({ value: '!play', enabled: true, modOnly: false });
  return (
    <Part name="command" state={command}>
      <CommandRow
        cmd="Play"
        {...command}
        onChangeName={value => setCommand({ ...command, value })}
        onToggleEnabled={enabled => setCommand({ ...command, enabled })}
        onToggleModOnly={modOnly => setCommand({ ...command, modOnly })}
      />
    </Part>
  );
}

function ChatWindow() {
  // The empty list needs its type spelled out, or TypeScript would infer a list that can hold
  // nothing.
  const [settings, setSettings] = useState({
    badgeTints: {},
    redeemHiddenTitles: ['Hydrate'],
    hiddenUsers: [] as string[],
  });
  // Editors pass only the fields they change: hiding a user leaves the badge tints and the redeem
  // titles alone. The change is merged into the settings of the latest render.
  const update = (change: Partial<typeof settings>) => setSettings({ ...settings, ...change });
  return (
    <Part name="chat window" state={settings}>
      <BadgeTintEditor value={settings.badgeTints} onChange={badgeTints => update({ badgeTints })} />
      <RedeemHideList settings={settings} update={update} />
      <HiddenUsersList settings={settings} update={update} suggestions={['Nightbot', 'Chloé']} />
    </Part>
  );
}

// The toaster and the tooltip layer are mounted once for the whole sheet, beside the controls
// rather than inside one of them.
createRoot(document.getElementById('root')!).render(
  <main className="sheet">
    <Profiles />
    <Command />
    <Look />
    <Gallery />
    <ChatWindow />
    <Toaster />
    <TooltipLayer />
  </main>,
);
