import { existsSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import vue from '@vitejs/plugin-vue';
import { runnerImport, type Plugin } from 'vite';
import { defineConfig } from 'vitest/config';

const cloudPlugin = fileURLToPath(new URL('cloud/plugin.ts', import.meta.url));

async function localCloud(): Promise<Plugin[]> {
  if (!existsSync(cloudPlugin)) return [];
  const { module } = await runnerImport<{ localCloud: () => Plugin }>(cloudPlugin);
  return [module.localCloud()];
}

export default defineConfig(async ({ command, isPreview }) => ({
  plugins: [vue(), ...(command === 'serve' && !process.env.VITEST ? await localCloud() : [])],
  resolve: { alias: { '@': fileURLToPath(new URL('src', import.meta.url)) } },
  server: { port: Number(process.env.PORT ?? 5173), strictPort: true },
  preview: { port: Number(process.env.PORT ?? 4173), strictPort: true },
  build: {
    // The oldest web view of the phones that the app runs on: iOS 15.
    target: ['es2022', 'chrome107', 'safari15'],
  },
  test: {
    // A zone with summer time, so that a rule that forgets it fails.
    env: { TZ: 'Europe/Berlin' },
    // One bundle of the screen libraries for all files: importing them takes a tenth of the time.
    deps: {
      optimizer: {
        client: { enabled: true, include: ['vue', 'vue-router', '@ionic/vue', '@ionic/vue-router', 'ionicons/icons'] },
      },
    },
    projects: [
      { extends: true, test: { name: 'app', include: ['src/**/*.test.ts'], environment: 'happy-dom' } },
      { extends: true, test: { name: 'cloud', include: ['cloud/**/*.test.ts'], environment: 'node' } },
    ],
  },
}));
