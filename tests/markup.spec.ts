import { expect, test } from '@playwright/test';
import vue from '@vitejs/plugin-vue';
import { build, type Rolldown } from 'vite';

declare global {
  interface Window {
    showMarkup: (text: string) => string;
  }
}

const entry = `
  import { createApp, h } from 'vue';
  import Markup from '/src/templates/widgets/Markup.vue';
  window.showMarkup = (text) => {
    const host = document.body.appendChild(document.createElement('div'));
    createApp({ render: () => h(Markup, { text }) }).mount(host);
    return host.querySelector('.markup').innerHTML;
  };`;

let script: string;
test.beforeAll(async () => {
  const source = {
    name: 'entry',
    resolveId: (id: string) => (id === 'entry' ? id : null),
    load: (id: string) => (id === 'entry' ? entry : null),
  };
  const result = await build({
    configFile: false,
    logLevel: 'warn',
    plugins: [vue(), source],
    build: { write: false, rolldownOptions: { input: 'entry', output: { format: 'iife' } } },
  });
  script = (result as Rolldown.RolldownOutput).output[0].code;
});

test('markup can format and link, and nothing else', async ({ page }) => {
  await page.setContent('<title>Markup</title>');
  await page.addScriptTag({ content: script });
  const link = (address: string) => `<a href="${address}" target="_blank" rel="noopener noreferrer">x</a>`;
  const cases = {
    '<b>Tip</b><br><i>rain</i>': '<b>Tip</b><br><i>rain</i>',
    '<span style="color:var(--bv-danger)">off</span>': '<span style="color:var(--bv-danger)">off</span>',
    '<p style="position:fixed;inset:0">x</p>': '<p>x</p>',
    '<script>steal()</script><b onclick="steal()">x</b><img src=x onerror=steal()>': '<b>x</b>',
    '<form action="https://evil.example"><input name="password"></form>': '',
    '<a href="javascript:steal()">x</a>': '<a>x</a>',
    '<a href="data:text/html,x">x</a>': '<a>x</a>',
    '<a href="https://brimvel.example/help" target="_self">x</a>': link('https://brimvel.example/help'),
    '<a href="mailto:help@brimvel.example">x</a>': link('mailto:help@brimvel.example'),
  };
  for (const [text, shown] of Object.entries(cases)) {
    expect(await page.evaluate((markup) => window.showMarkup(markup), text), text).toBe(shown);
  }
});
