/** Builds the app and makes its Android and iOS projects, or brings them up to date. Needs Node 22 or later. */
import { execFileSync } from 'node:child_process';
import { existsSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { loadEnv } from 'vite';
import { languages } from '../src/protocol/languages.ts';
import { refusalOf, warningsOf } from './build-settings.ts';

const { version } = JSON.parse(readFileSync('package.json', 'utf8')) as { version: string };
const [major = 0, minor = 0, patch = 0] = version.split('.').map(Number);
const versionCode = major * 10_000 + minor * 100 + patch;

const android = {
  manifest: [
    '<uses-permission android:name="android.permission.CAMERA" />',
    '<uses-feature android:name="android.hardware.camera" android:required="false" />',
    '<uses-permission android:name="android.permission.ACCESS_COARSE_LOCATION" />',
    '<uses-permission android:name="android.permission.POST_NOTIFICATIONS" />',
    // Exported files; newer Android needs no permission for where they go.
    '<uses-permission android:name="android.permission.READ_EXTERNAL_STORAGE" android:maxSdkVersion="28" />',
    '<uses-permission android:name="android.permission.WRITE_EXTERNAL_STORAGE" android:maxSdkVersion="28" />',
    // Apps that the app asks after.
    '<queries><package android:name="com.facebook.katana" /></queries>',
  ],
  /** The lowest that the scanner runs on. */
  minSdk: 26,
};

/** The app needs a web view that knows `AbortSignal.timeout` and `color-mix`; `vite.config.ts` names it too. */
const OLDEST_IOS = '16.4';

const PRIVACY_FILE = 'PrivacyInfo.xcprivacy';

/** The store wants to know why the file plugin reads the dates of files: they are the app's own. */
const privacyManifest = `<?xml version="1.0" encoding="UTF-8"?>
<!DOCTYPE plist PUBLIC "-//Apple//DTD PLIST 1.0//EN" "http://www.apple.com/DTDs/PropertyList-1.0.dtd">
<plist version="1.0">
<dict>
    <key>NSPrivacyAccessedAPITypes</key>
    <array>
        <dict>
            <key>NSPrivacyAccessedAPIType</key>${text('NSPrivacyAccessedAPICategoryFileTimestamp')}
            <key>NSPrivacyAccessedAPITypeReasons</key>${list('C617.1')}
        </dict>
    </array>
</dict>
</plist>
`;

const whyLocation = 'The position of your gateway tells its time zone and its weather.';
const infoPlist = {
  NSCameraUsageDescription: text('The camera reads the QR codes of your gateways and devices.'),
  NSLocationWhenInUseUsageDescription: text(whyLocation),
  // Never asked for, but the store wants it beside the one above.
  NSLocationAlwaysAndWhenInUseUsageDescription: text(whyLocation),
  LSApplicationQueriesSchemes: list('fb'),
  UIBackgroundModes: list('remote-notification'),
  // The phone's own words in the app, such as "Paste", come in these.
  CFBundleLocalizations: list(...languages),
  // Exported files show in the phone's file app.
  UIFileSharingEnabled: '<true/>',
  LSSupportsOpeningDocumentsInPlace: '<true/>',
};

const settings = loadEnv('production', '.');
const refusal = refusalOf(settings);
if (refusal) {
  console.error(refusal);
  process.exit(1);
}

node('node_modules/vite/bin/vite.js', 'build');
for (const platform of ['android', 'ios']) {
  node('node_modules/@capacitor/cli/bin/capacitor', existsSync(platform) ? 'sync' : 'add', platform);
}

edit('android/app/src/main/AndroidManifest.xml', (manifest) => addMissing(manifest, android.manifest, '</manifest>'));
const sources = 'android/app/src/main/java';
for (const file of readdirSync(sources, { recursive: true, encoding: 'utf8' }))
  if (file.endsWith('MainActivity.java')) edit(`${sources}/${file}`, underSystemBars);
edit('android/variables.gradle', (gradle) =>
  gradle.replace(/minSdkVersion = \d+/, `minSdkVersion = ${android.minSdk}`),
);
edit('android/app/build.gradle', (gradle) =>
  gradle
    .replace(/versionCode \d+/, `versionCode ${versionCode}`)
    .replace(/versionName ".*"/, `versionName "${version}"`),
);

edit('ios/App/App/Info.plist', (plist) =>
  addMissing(
    plist,
    Object.entries(infoPlist).map(([key, value]) => `<key>${key}</key>${value}`),
    '</dict>\n</plist>',
  ),
);
if (!existsSync(`ios/App/App/${PRIVACY_FILE}`)) writeFileSync(`ios/App/App/${PRIVACY_FILE}`, privacyManifest);
edit('ios/App/App.xcodeproj/project.pbxproj', (project) =>
  withPrivacyManifest(project)
    .replace(/IPHONEOS_DEPLOYMENT_TARGET = .*;/g, `IPHONEOS_DEPLOYMENT_TARGET = ${OLDEST_IOS};`)
    .replace(/CURRENT_PROJECT_VERSION = .*;/g, `CURRENT_PROJECT_VERSION = ${versionCode};`)
    .replace(/MARKETING_VERSION = .*;/g, `MARKETING_VERSION = ${version};`),
);

// Last, where they are seen.
for (const warning of warningsOf(settings)) console.warn(warning);

/** The page leaves room for the phone's bars. Only from Android 15 on does it lie below them by itself. */
function underSystemBars(activity: string): string {
  if (activity.includes('EdgeToEdge')) return activity;
  const onCreate = `
    @Override
    protected void onCreate(android.os.Bundle savedInstanceState) {
        super.onCreate(savedInstanceState);
    }
`;
  const started = activity.includes('void onCreate(')
    ? activity
    : activity.replace('extends BridgeActivity {', `$&${onCreate}`);
  return started.replace(/super\.onCreate\(.*\);/, '$&\n        androidx.activity.EdgeToEdge.enable(this);');
}

/** Xcode ships only what its project lists: the manifest is entered wherever `config.xml` is, under IDs of its own. */
function withPrivacyManifest(project: string): string {
  if (project.includes(PRIVACY_FILE)) return project;
  const forManifest = (line: string) =>
    line.replaceAll('config.xml', PRIVACY_FILE).replace(/\b[0-9A-F]{4}([0-9A-F]{20})\b/g, 'FFFF$1');
  return project.replace(/^.*config\.xml.*\n/gm, (line) => line + forManifest(line));
}

function node(script: string, ...args: string[]): void {
  execFileSync(process.execPath, [script, ...args], { stdio: 'inherit' });
}

function edit(file: string, change: (text: string) => string): void {
  writeFileSync(file, change(readFileSync(file, 'utf8')));
}

/** What the file names already may have been changed by hand, or laid out anew by Xcode. */
function addMissing(file: string, lines: string[], end: string): string {
  const missing = lines.filter((line) => !file.includes(/<key>.*<\/key>|android:name=".*?"/.exec(line)![0]));
  const at = file.lastIndexOf(end);
  return file.slice(0, at) + missing.map((line) => `    ${line}\n`).join('') + file.slice(at);
}

function text(value: string): string {
  return `<string>${value}</string>`;
}

function list(...values: string[]): string {
  return `<array>${values.map(text).join('')}</array>`;
}
