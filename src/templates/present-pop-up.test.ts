import { expect, it, vi } from 'vitest';
import { openPopUp, presentWith } from '@/app/screen/pop-ups';
import { presentPopUp } from './present-pop-up';

const events = vi.hoisted(() => [] as string[]);

vi.mock('./pages', () => ({
  fullPages: new Set(),
  noticePages: new Set(),
  questionPages: new Set(),
  popUpPages: { notice: async () => Promise.resolve({}) },
}));
vi.mock('@ionic/vue', () => ({
  modalController: {
    create: async ({ componentProps: { title } }: { componentProps: { title: string } }) =>
      Promise.resolve(
        Object.assign(document.createElement('div'), {
          present: async () => Promise.resolve(events.push(`${title} comes`)),
          dismiss: async () => {
            events.push(`${title} goes`);
            await new Promise((resolve) => setTimeout(resolve, 10));
            events.push(`${title} has gone`);
          },
        }),
      ),
  },
}));

it('takes pop-ups away one after the other, so that the page behind can be read again', async () => {
  vi.useFakeTimers();
  presentWith(presentPopUp);
  const popUps = ['List', 'Notice'].map((title) => openPopUp('notice', { title }));
  await vi.runAllTimersAsync();
  expect(events.splice(0)).toHaveLength(2);
  popUps.forEach((popUp) => popUp.close());
  await vi.runAllTimersAsync();
  expect(events).toEqual(['List goes', 'List has gone', 'Notice goes', 'Notice has gone']);
});
