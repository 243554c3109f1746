import { beforeEach, expect, it, vi } from 'vitest';
import { createApp, h, onUnmounted } from 'vue';
import { openPopUp, popUps, presentWith, type PopUpPage } from '@/app/screen/pop-ups';
import PopUpLayers from './app/PopUpLayers.vue';
import { layers, presentPopUp, whenPopUpIsGone } from './present-pop-up';

const events: string[] = [];
const fail = () => {
  throw new Error('This pop-up has a fault');
};

vi.mock('./pages', () => ({
  fullPages: new Set(),
  noticePages: new Set(['notice']),
  questionPages: new Set(),
  popUpPages: {
    notice: () =>
      Promise.resolve({
        props: ['title'],
        setup({ title }: { title: string }) {
          onUnmounted(() => events.push(`${title} ends`));
          whenPopUpIsGone(() => events.push(`${title} is gone`));
          return () => h('button', title);
        },
      }),
    'help-menu': () => Promise.resolve({ setup: fail }),
    'contact-menu': () => Promise.resolve({ render: fail }),
    'time-picker': () => Promise.reject(new Error('no network')),
  },
}));

beforeEach(() => {
  vi.useFakeTimers();
  presentWith(presentPopUp);
  const app = createApp(PopUpLayers);
  app.config.errorHandler = app.config.warnHandler = () => {};
  app.mount(document.createElement('div'));
  return () => {
    app.unmount();
    vi.useRealTimers();
  };
});

it('ends each pop-up when it is closed, and leaves nothing of it behind, however quickly one follows another', async () => {
  const open = (title: string) => openPopUp('notice', { title, text: '', tone: 'plain', buttons: [] });
  const list = open('List');
  await vi.advanceTimersByTimeAsync(100);
  const form = open('Form');
  await vi.advanceTimersByTimeAsync(100);
  list.close();
  await vi.advanceTimersByTimeAsync(0);
  expect(events.splice(0)).toEqual(['List ends']);
  open('Never drawn').close();
  form.close();
  await vi.runAllTimersAsync();
  expect(events).toEqual(['Form ends', 'List is gone', 'Form is gone']);
  expect(layers).toEqual([]);
});

it.each<PopUpPage>(['help-menu', 'contact-menu', 'time-picker'])(
  'closes a pop-up that has nothing to show: %s',
  async (page) => {
    const { closed } = openPopUp(page);
    await vi.runAllTimersAsync();
    await closed;
    expect(popUps.map((popUp) => popUp.page)).toEqual(page === 'time-picker' ? ['notice'] : []);
    popUps.at(-1)?.close();
  },
);
