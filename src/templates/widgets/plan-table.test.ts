import { expect, it, vi } from 'vitest';
import { createApp, h, nextTick, ref } from 'vue';
import PlanTable from './PlanTable.vue';

it('a long table comes in steps, and each trash button removes its own row', async () => {
  vi.useFakeTimers();
  const rows = ref(Array.from({ length: 100 }, (_, index) => ({ cells: [String(index)] })));
  const onRemove = (_: unknown, index: number) => void (rows.value = rows.value.toSpliced(index, 1));
  const host = document.createElement('div');
  createApp(() => h(PlanTable, { columns: ['Start'], rows: rows.value, remove: 'Delete', onRemove })).mount(host);
  const shown = () => [...host.querySelectorAll('tbody tr')].map((row) => Number(row.textContent));

  expect(shown().length).toBeLessThan(100);
  await vi.runAllTimersAsync();
  host.querySelector<HTMLElement>('[aria-label="Delete 70"]')!.click();
  await nextTick();
  expect(shown()).toEqual([...Array(100).keys()].filter((index) => index !== 70));
});
