import { join } from 'node:path';
import type { Configuration } from 'electron-builder';
import { APP_ID } from './desktop/shell/electron/appId.ts';
import { setOwnUuid } from './scripts/ownUuid.ts';
import { SITE_HOST } from './src/shared/site.ts';

/** Changed fuses break Electron's own signature, and Apple's chips end a program without one at once. */
const hasCertificate = Boolean(process.env.CSC_LINK || process.env.CSC_NAME);

/** New Windows certificates no longer come as files: Azure signs with them. */
const azure = process.env.AZURE_SIGNING;

/** The installers. The build has bundled every library: only its own output ships. */
const config: Configuration = {
  appId: APP_ID,
  directories: { buildResources: 'installer', output: 'out/installers' },
  files: ['out/desktop/**', 'out/dist/**', '!**/*.map', '!**/node_modules/**'],
  // Threads can't look into the archive.
  asarUnpack: ['out/desktop/**', 'package.json'],
  extraResources: [
    // Values of this release that must not stand in the source.
    { from: '.', to: '.', filter: ['config.local.*'] },
    // Which programs the simulcast fetches.
    { from: 'out/pack', to: '.' },
    // The plugin for Elgato's program, in a copy that has it.
    { from: 'streamdeck-plugin', to: 'streamdeck' },
  ],
  protocols: [{ name: 'Sendaro', schemes: ['sendaro'] }],
  // Otherwise any program could run its own code as Sendaro, and open on macOS what the keychain holds for it. The
  // app itself can't fork either: it has workers, and programs of their own.
  electronFuses: {
    runAsNode: false,
    enableNodeOptionsEnvironmentVariable: false,
    enableNodeCliInspectArguments: false,
    // The profiles of the hidden pages hold the same sign-ins that the settings file seals.
    enableCookieEncryption: true,
  },
  // Before anything is signed.
  afterPack({ electronPlatformName, appOutDir, packager }) {
    if (electronPlatformName !== 'darwin') return;
    const name = packager.appInfo.productFilename;
    setOwnUuid(join(appOutDir, `${name}.app`, 'Contents', 'MacOS', name), APP_ID);
  },
  // Where installed copies look for a new version.
  publish: { provider: 'generic', url: `https://${SITE_HOST}/download/feed` },

  win: { target: 'nsis', ...(azure && { azureSignOptions: JSON.parse(azure) }) },
  // For this user alone: an update then never asks for an administrator.
  nsis: { oneClick: true, perMachine: false, include: 'installer/installer.nsh' },

  mac: {
    // Updates come from the zip.
    target: [
      { target: 'dmg', arch: ['arm64', 'x64'] },
      { target: 'zip', arch: ['arm64', 'x64'] },
    ],
    category: 'public.app-category.video',
    // Apple's notarization wants it, and macOS 26 ends programs at once that have it without a certificate.
    hardenedRuntime: hasCertificate,
    entitlements: 'installer/entitlements.mac.plist',
    entitlementsInherit: 'installer/entitlements.mac.plist',
    // Without a certificate, for the Macs that it is copied to by hand.
    ...(!hasCertificate && { identity: '-' }),
    extendInfo: {
      NSMicrophoneUsageDescription: 'For the audio check before your stream.',
      // Without a reason, macOS refuses the network without a question.
      NSLocalNetworkUsageDescription: 'For your Hue lights, and for OBS on another computer.',
    },
  },
};
export default config;
