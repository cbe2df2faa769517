/*
 * Reports whether the app's sounds can be heard: which are enabled, the default output, the app's
 * own entry in the volume mixer, the speech output, and last the sounds of OBS sources. checkAudio
 * reads the device list once and hands it to its inner checks, which share the settings, the fixes
 * and add. The report keeps the order of the calls. The check of the settings comes first because
 * it needs no devices, so its result stands even where the system can't be read.
 */
import { msg, verbatim } from '#shared/msg.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import { sentences } from '#shared/sentences.ts';
import type { Settings } from '#shared/settings/index.ts';
import { ttsEngineOf } from '#shared/speechCatalog.ts';
import { inARow } from '#shared/written.ts';
import { messageOf } from '../../../lib/messageOf.ts';
import type { AudioDevice } from '../audioProbe/index.ts';
import type { Add } from '../check.ts';
import { openPage } from '../check.ts';
import type { Facts } from '../facts/index.ts';
import type { AskedObs } from '../facts/obsSnapshot.ts';
import { checkSourceSounds, isBelow, percent, SILENT } from './sourceSounds.ts';

/**
 * Both are on the 0 to 1 scale of the probe: the first for a device, the second for the app's own
 * sessions on it.
 */
const QUIET = 0.15;
const QUIET_PROGRAM = 0.1;

/**
 * Both patterns match anywhere in a device name, in upper or lower case: "CABLE Input" counts as a
 * virtual cable. They only add advice to a detail and never change a status.
 */
const CABLE = /cable|voicemeeter|vaio/i;
const HEADSET = /vive|index|oculus|quest|rift|pico|steamvr|valve/i;
export interface AudioDeps {
  obs: AskedObs;
  /** Fails where the system doesn't tell. */
  audioDevices: () => Promise<readonly AudioDevice[]>;
  /** As the system lists this app, without ".exe". */
  appProcess: string;
  isMac: boolean;
  t: Translate;
}

/**
 * Kept as one constant because checkAudio compares against it to pick out the one sound that plays
 * in OBS and not in the app.
 */
const IN_OBS = msg('alert box sounds (in OBS)');
/**
 * A sound that is turned off leaves false in its place; the caller filters those out.
 */
const soundsOf = ({ chatSounds, giftAlertOverlay, alertBoxOverlay }: Settings) => [
  Object.values(chatSounds.chimes).some(({ enabled }) => enabled) && msg('chat sounds'),
  giftAlertOverlay.chimeEnabled && msg('gift alert chime'),
  alertBoxOverlay.soundEnabled && IN_OBS,
];

/** Where the app's own sounds play, and whether the streamer and the viewers hear them. */
export async function checkAudio(deps: AudioDeps, facts: Facts, add: Add) {
  const { audioDevices, appProcess, isMac, t } = deps;
  const { settings } = facts;
  const os = isMac ? 'Mac' : 'Windows';
  const mixer = {
    action: 'openSoundSettings',
    label: isMac ? t('Open Sound settings') : t('Open Volume Mixer'),
  } as const;
  const chime = { action: 'testChime', always: true, label: t('Play test chime') } as const;

  // The first finding ends it, from worst to mildest, so a device gets exactly one result:
  // missing, muted, inaudible, then quiet or fine.
  function checkDefault(device: AudioDevice | undefined) {
    if (!device) {
      const detail = isMac
        ? t('Your Mac has no default output, so notification sounds have nowhere to play.')
        : t('Windows has no default output, so notification sounds have nowhere to play.');
      return add('fail', t('No default playback device'), { detail, fix: mixer });
    }
    const { name, muted } = device;
    const volume = percent(device.volume);
    if (muted) {
      const detail = t("Notification chimes play through it, so you won't hear them.");
      return add('fail', t('Your default output "{name}" is muted', { name }), { detail, fix: mixer });
    }
    // The probe gives -1 for a volume it doesn't know. The guard on volume keeps a device without
    // a readable percentage from being called inaudible.
    if (volume && isBelow(device, SILENT)) {
      const detail = t('Notification chimes will be inaudible.');
      const label = t('Your default output "{name}" is at {volume}', { name, volume });
      return add('fail', label, { detail, fix: mixer });
    }
    const place = volume
      ? t('{os} default output at {volume}.', { os, volume })
      : t('{os} default output.', { os });
    const advice = t(
      "If that isn't what you're listening on (a headset you're not wearing, a monitor's speakers), you won't hear chimes. Press \"Play test chime\" to be sure.",
    );
    // The label is the same either way. A quiet device offers the sound settings, any other the
    // test chime, as only listening shows whether it is the right device.
    const isQuiet = isBelow(device, QUIET);
    add(isQuiet ? 'warn' : 'pass', t('Notification sounds play on "{name}"', { name }), {
      detail: `${place} ${advice}`,
      fix: isQuiet ? mixer : chime,
    });
  }

  /** The app's own entry in Windows' mixer. */
  function checkMixer(devices: readonly AudioDevice[]) {
    // One entry for each session of the app, carrying the name of its device, as the app may play
    // on several. With no session, as on a Mac, where the probe lists none, this check adds
    // nothing.
    const own = devices.flatMap(({ name, sessions }) =>
      sessions
        .filter(session => session.process.toLowerCase() === appProcess.toLowerCase())
        .map(session => ({ name, ...session })),
    );
    // Two sessions on one device name it only once.
    const places = (sessions: typeof own) => [...new Set(sessions.map(({ name }) => name))];
    const muted = places(own.filter(session => session.muted));
    // Muted sessions are left out, so that none is reported both as muted and as quiet.
    const quiet = places(own.filter(session => !session.muted && isBelow(session, QUIET_PROGRAM)));
    if (muted.length > 0) {
      const detail = t('Muted on: {value}. Unmute it in Windows Volume Mixer.', { value: inARow(muted) });
      add('fail', t('Sendaro is muted in the Volume Mixer'), { detail, fix: mixer });
    }
    if (quiet.length > 0) {
      // The 10% is written into the text, so it has to change together with QUIET_PROGRAM.
      const detail = t('Below 10% on: {value}.', { value: inARow(quiet) });
      const label = t('Sendaro is turned almost all the way down in the Volume Mixer');
      add('warn', label, { detail, fix: mixer });
    }
    if (own.length > 0 && muted.length + quiet.length === 0)
      add('pass', t("Sendaro isn't muted in the Volume Mixer"));
  }

  function checkSpeechDevice(devices: readonly AudioDevice[], usual: AudioDevice | undefined) {
    const label = settings.nativeTts.outputDeviceLabel.trim();
    // Speech counts as playing on the default output unless both the label and the id are set.
    // With no default either there is nothing to add, as checkDefault has reported that.
    if (!label || !settings.nativeTts.outputDeviceId) {
      if (usual) add('info', t('TTS plays on the default output ("{name}")', { name: usual.name }));
      return;
    }
    // The probe gives names but no ids, so the saved label is the only link to a device. It must
    // match in full, apart from case.
    const device = devices.find(({ name }) => name.toLowerCase() === label.toLowerCase());
    if (!device) {
      const detail = t(
        'Playback falls back to the {os} default device. Pick the device again on the TTS Engine tab.',
        { os },
      );
      return add('warn', t('TTS output "{label}" isn\'t connected', { label }), {
        detail,
        fix: openPage('engine', t),
      });
    }
    const { name, muted } = device;
    const volume = percent(device.volume);
    if (muted) {
      const detail = t('Text to speech will be silent.');
      add('fail', t('TTS output "{name}" is muted', { name }), { detail, fix: mixer });
    } else if (volume && isBelow(device, SILENT)) {
      const detail = t('Text to speech will be inaudible.');
      add('fail', t('TTS output "{name}" is at {volume}', { name, volume }), { detail, fix: mixer });
    } else {
      const cable = t("This is a virtual cable: you'll only hear TTS if it's sent to your headphones.");
      // The volume may be unknown, so words stand in for it. The note on cables is false for other
      // devices.
      const detail = [volume ?? t('Volume set on the device'), CABLE.test(name) && cable];
      add('pass', t('TTS plays on "{name}"', { name }), { detail: sentences(detail) });
    }

    // Reached even when the speech output is muted or silent, so a second warning can follow.
    // Devices are told apart by name.
    if (!usual || usual.name === name) return;
    const headset = t("Your default is a headset, so chimes are only audible while you're wearing it.");
    const detail = [
      t('Chimes go to your {os} default "{def}" but TTS goes to "{dev}".', {
        os,
        def: usual.name,
        dev: name,
      }),
      HEADSET.test(usual.name) && headset,
      t('Set your {os} default output to the device you listen on, or pick the same device for TTS.', { os }),
    ];
    add('warn', t('Notification sounds and TTS play on different devices'), {
      detail: sentences(detail),
      fix: mixer,
    });
  }

  const sounds = soundsOf(settings).filter(sound => sound !== false);
  // An OBS on another PC shows no alert box, which the check of the overlays says.
  const heard = sounds.filter(sound => sound !== IN_OBS || !facts.obs.elsewhere);
  // With only the alert box enabled and OBS on another PC, sounds holds one entry and heard none,
  // so neither branch adds anything.
  if (sounds.length === 0) {
    const detail = t('No chimes or alert sounds are enabled in settings.');
    add('warn', t('All notification sounds are turned off'), { detail, fix: openPage('chatSounds', t) });
  } else if (heard.length > 0) {
    const detail = t(verbatim('{names}'), { names: inARow(heard.map(sound => t(sound))) });
    add('pass', t('Notification sounds enabled'), { detail });
  }

  let devices: readonly AudioDevice[];
  try {
    devices = await audioDevices();
  } catch (error) {
    const label = isMac ? t("Couldn't read Mac audio settings") : t("Couldn't read Windows audio settings");
    // Ends the whole check, including the one of the OBS sources, with the system's reason as the
    // detail.
    return add('warn', label, { detail: messageOf(error) });
  }
  const usual = devices.find(({ isDefault }) => isDefault);
  checkDefault(usual);
  checkMixer(devices);
  // The chosen output belongs to the native engine's settings, so it says nothing about another
  // engine.
  if (ttsEngineOf(settings) === 'native') checkSpeechDevice(devices, usual);
  await checkSourceSounds(deps, facts, add);
}
