import { coverScreen } from '@/app/screen/overlay';

/** A user waits for what he has ordered, before a covered screen. */
export interface OrderWait {
  isOver: boolean;
  /** Uncovers the screen. */
  end: () => void;
}

const waits = new Set<OrderWait>();

export function coverForOrder(text?: string): OrderWait {
  const uncover = coverScreen(text);
  const wait: OrderWait = { isOver: false, end };
  waits.add(wait);
  return wait;

  function end(): void {
    wait.isOver = true;
    waits.delete(wait);
    uncover();
  }
}

/** Ends all waits, because nothing can come any more. Answers whether there were any. */
export function giveUpOrders(): boolean {
  const hadAny = waits.size > 0;
  for (const wait of waits) wait.end();
  return hadAny;
}
