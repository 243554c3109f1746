/** Builds the app and makes its Android and iOS projects, or brings them up to date. Needs Node 22 or later. */
import { execFileSync } from 'node:child_process';
import { existsSync, mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { dirname } from 'node:path';
import { languages, type Language } from '../src/protocol/languages.ts';
import { refusalOf, warningsOf } from './build-settings.ts';
import { installPackages } from './packages.js';
import { permissionTexts } from './permission-texts.ts';
import { replaced } from './replaced.ts';
import { withFile, withTranslations } from './xcode-project.ts';

installPackages();
const { loadEnv } = await import('vite');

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
    '<uses-permission android:name="android.permission.READ_EXTERNAL_STORAGE" android:maxSdkVersion="29" />',
    '<uses-permission android:name="android.permission.WRITE_EXTERNAL_STORAGE" android:maxSdkVersion="29" />',
    // Apps that the app looks for on the phone.
    '<queries><package android:name="com.facebook.katana" /></queries>',
  ],
  /** The lowest version of Android that the scanner supports. */
  minSdk: 26,
};

/**
 * What a backup takes along to the user's next phone: the files of the settings, out of the folder that
 * `src/phone/files.ts` gives them, and nothing else. The session in `app_webview` and the ID that the push service
 * keeps have to stay behind: with these, the new phone would take the warnings away from the old one.
 */
const travels = '<include domain="file" path="brimvelSys" />';
const backupRules = [
  {
    attribute: 'android:dataExtractionRules',
    resource: 'data_extraction_rules',
    rules: `<data-extraction-rules>
    <cloud-backup>${travels}</cloud-backup>
    <device-transfer>${travels}</device-transfer>
</data-extraction-rules>`,
  },
  {
    // For Android 11 and older.
    attribute: 'android:fullBackupContent',
    resource: 'full_backup_content',
    rules: `<full-backup-content>${travels}</full-backup-content>`,
  },
];

/** The app needs a web view that knows `AbortSignal.timeout` and `color-mix`; `vite.config.ts` names it too. */
const OLDEST_IOS = '16.4';

const PRIVACY_FILE = 'PrivacyInfo.xcprivacy';
const TRANSLATIONS_FILE = 'InfoPlist.strings';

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

/**
 * The reasons that an iPhone shows when it asks for a permission. The store refuses apps that don't give them in each
 * of the app's languages.
 */
const questionsIn = (language: Language) => {
  const { camera, location } = permissionTexts[language];
  return {
    NSCameraUsageDescription: camera,
    NSLocationWhenInUseUsageDescription: location,
    // The app never asks for this permission, but the store wants a reason for it beside the one above.
    NSLocationAlwaysAndWhenInUseUsageDescription: location,
  };
};

const infoPlist = {
  ...Object.fromEntries(Object.entries(questionsIn('en')).map(([key, words]) => [key, text(words)])),
  LSApplicationQueriesSchemes: list('fb'),
  UIBackgroundModes: list('remote-notification'),
  // The phone's own texts in the app, such as "Paste", appear in these languages.
  CFBundleLocalizations: list(...languages),
  // Exported files show in the phone's file app.
  UIFileSharingEnabled: '<true/>',
  LSSupportsOpeningDocumentsInPlace: '<true/>',
  // The app encrypts only by means of the phone, such as HTTPS. Otherwise the store asks about it at each upload.
  ITSAppUsesNonExemptEncryption: '<false/>',
};

const settings = loadEnv('production', '.');
const refusal = refusalOf(settings);
if (refusal) {
  console.error(refusal);
  process.exit(1);
}

node('node_modules/vite/bin/vite.js', 'build');
for (const platform of ['android', 'ios']) if (!existsSync(platform)) capacitor('add', platform);

edit('android/app/src/main/AndroidManifest.xml', (manifest) =>
  withAttributes(addMissing(manifest, android.manifest, '</manifest>')),
);
for (const { resource, rules } of backupRules)
  writeNew(`android/app/src/main/res/xml/${resource}.xml`, `<?xml version="1.0" encoding="utf-8"?>\n${rules}\n`);
const sources = 'android/app/src/main/java';
for (const file of readdirSync(sources, { recursive: true, encoding: 'utf8' }))
  if (file.endsWith('MainActivity.java')) edit(`${sources}/${file}`, underSystemBars);
edit('android/variables.gradle', (gradle) =>
  replaced(gradle, /minSdkVersion = \d+/, `minSdkVersion = ${android.minSdk}`),
);
edit('android/app/build.gradle', (gradle) => {
  const numbered = replaced(gradle, /versionCode \d+/, `versionCode ${versionCode}`);
  return replaced(numbered, /versionName ".*"/, `versionName "${version}"`);
});

edit('ios/App/App/Info.plist', (plist) =>
  addMissing(
    plist,
    Object.entries(infoPlist).map(([key, value]) => `<key>${key}</key>${value}`),
    '</dict>\n</plist>',
  ),
);
writeNew(`ios/App/App/${PRIVACY_FILE}`, privacyManifest);
for (const language of languages) {
  const lines = Object.entries(questionsIn(language)).map(([key, words]) => `"${key}" = "${words}";\n`);
  writeNew(`ios/App/App/${language}.lproj/${TRANSLATIONS_FILE}`, lines.join(''));
}
edit('ios/App/App.xcodeproj/project.pbxproj', (project) => {
  const settings = {
    IPHONEOS_DEPLOYMENT_TARGET: OLDEST_IOS,
    CURRENT_PROJECT_VERSION: versionCode,
    MARKETING_VERSION: version,
  };
  return Object.entries(settings).reduce(
    (text, [name, value]) => replaced(text, new RegExp(`${name} = .*;`, 'g'), `${name} = ${value};`),
    withTranslations(withFile(project, PRIVACY_FILE), TRANSLATIONS_FILE, languages),
  );
});

// Comes after the changes above, as it reads the projects.
capacitor('sync');

// Warnings come last, so that they are seen.
for (const warning of warningsOf(settings)) console.warn(warning);

/**
 * Lets the page reach below the phone's bars, for which it leaves room. Only Android 15 and later do so by themselves.
 */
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
    : replaced(activity, 'extends BridgeActivity {', `$&${onCreate}`);
  return replaced(started, /super\.onCreate\(.*\);/, '$&\n        androidx.activity.EdgeToEdge.enable(this);');
}

function withAttributes(manifest: string): string {
  const attributes = [
    ...backupRules.map(({ attribute, resource }) => `${attribute}="@xml/${resource}"`),
    // On Android 10 an app can put an exported file where the user finds it only with this.
    'android:requestLegacyExternalStorage="true"',
  ];
  const missing = attributes.filter((one) => !manifest.includes(one.split('=')[0]));
  return replaced(manifest, '<application', `$&${missing.map((one) => `\n        ${one}`).join('')}`);
}

function capacitor(...args: string[]): void {
  node('node_modules/@capacitor/cli/bin/capacitor', ...args);
}

function node(script: string, ...args: string[]): void {
  execFileSync(process.execPath, [script, ...args], { stdio: 'inherit' });
}

function edit(file: string, change: (text: string) => string): void {
  try {
    writeFileSync(file, change(readFileSync(file, 'utf8')));
  } catch (cause) {
    throw new Error(`${file} could not be changed`, { cause });
  }
}

/** Writes a file only if there is none: it may have been changed by hand. */
function writeNew(file: string, content: string): void {
  if (existsSync(file)) return;
  mkdirSync(dirname(file), { recursive: true });
  writeFileSync(file, content);
}

/**
 * Adds only lines for names that the file doesn't contain: the others may have been changed by hand, or laid out anew
 * by Xcode.
 */
function addMissing(file: string, lines: string[], end: string): string {
  const missing = lines.filter((line) => !file.includes(/<key>.*<\/key>|android:name=".*?"/.exec(line)![0]));
  return replaced(file, end, `${missing.map((line) => `    ${line}\n`).join('')}${end}`);
}

function text(value: string): string {
  return `<string>${value}</string>`;
}

function list(...values: string[]): string {
  return `<array>${values.map(text).join('')}</array>`;
}
