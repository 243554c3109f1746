import { fileURLToPath } from 'node:url';
import vue from '@vitejs/plugin-vue';
import { defineConfig, type Plugin } from 'vitest/config';
import { localCloud } from './cloud/plugin.ts';

/** The rooms below the frame, and the screens: their tests need no state of the app. */
const standalone = ['src/{i18n,phone,protocol,services,templates}/**/*.test.ts'];

/**
 * `@ionic/vue` is one module, so whatever any screen takes from it would load at the start. The screens with its large
 * controls (wheels, calendar, slider, reordering) get a copy of their own, which loads with them. They are listed by name
 * below: one that is missing there, say after a rename, still works, but brings its controls back into the start.
 */
const ionicControlsOnDemand = (): Plugin => ({
  name: 'ionic-controls-on-demand',
  apply: 'build',
  enforce: 'pre',
  resolveId: {
    filter: { id: /^@ionic\/(vue|core\/components\/ion-(datetime|range|reorder-group)\.js)$/ },
    async handler(name, importer = '') {
      if (!/(TimePicker|DatePicker|AdjustDuration|FlowThreshold|OrderList)\.vue|\?controls$/.test(importer)) return;
      return `${(await this.resolve(name, importer))!.id}?controls`;
    },
  },
});

export default defineConfig({
  plugins: [vue(), localCloud(), ionicControlsOnDemand()],
  resolve: { alias: { '@': fileURLToPath(new URL('src', import.meta.url)) } },
  server: { port: Number(process.env.PORT || 5173), strictPort: true },
  // The app also runs below a path of its web server.
  base: './',
  build: {
    // The oldest web view of the phones that the app runs on: iOS 16.4.
    target: ['chrome111', 'ios16.4'],
    // A phone reads the app from its own storage, so what nearly every start shows may come in one piece. Beyond this
    // size there is something in it that only some screens need.
    chunkSizeWarningLimit: 800,
    modulePreload: { polyfill: false },
    // Most packages ask that their notice goes along with them.
    license: { fileName: 'licences.md' },
    rolldownOptions: {
      input: { index: 'index.html', local: 'local.html' },
      // Without this, all of Ionic's elements come along, used or not.
      treeshake: { moduleSideEffects: [{ test: /@ionic.core.components/, sideEffects: false }] },
      output: {
        codeSplitting: {
          groups: [
            {
              name: 'start',
              test: /src.(main-load\.ts|app.screen.routes\.ts|templates.start-page\.ts|templates.(auth.Home|main.Main)Screen\.vue|templates.devices.list.DeviceList\.vue)$/,
            },
          ],
        },
      },
    },
  },
  test: {
    alias: { '@fixtures': fileURLToPath(new URL('tests/fixtures', import.meta.url)) },
    // A zone with summer time, so that a rule that forgets it fails.
    env: { TZ: 'Europe/Berlin' },
    // From version 25 on, Node has a `localStorage` of its own, which would hide that of the tests' page.
    execArgv: process.allowedNodeEnvironmentFlags.has('--webstorage') ? ['--no-webstorage'] : [],
    // Where a test's clock stands until the test sets another time: a Wednesday noon.
    fakeTimers: { now: Date.UTC(2026, 5, 10, 10, 0) },
    // These time-outs only end a test that hangs: one that is slow on a busy machine has not failed.
    testTimeout: 60_000,
    hookTimeout: 60_000,
    // One bundle of the screen libraries for all files: importing them takes a tenth of the time.
    deps: {
      optimizer: {
        client: { enabled: true, include: ['vue', 'vue-router', '@ionic/vue', '@ionic/vue-router', 'ionicons/icons'] },
      },
    },
    projects: [
      {
        extends: true,
        test: {
          name: 'app',
          include: ['src/**/*.test.ts', 'tests/**/*.test.ts'],
          exclude: standalone,
          environment: 'happy-dom',
          setupFiles: 'tests/fixtures/setup.ts',
        },
      },
      { extends: true, test: { name: 'standalone', include: standalone, environment: 'happy-dom' } },
      { extends: true, test: { name: 'cloud', include: ['cloud/**/*.test.ts'], environment: 'node' } },
    ],
  },
});
