/** For a swipe, a finger moves so many pixels sideways within so many ms, at least twice as far as up or down. */
const DISTANCE = 70;
const TIME = 600;

/** Touch handlers for `v-on`: they run the action when a finger swipes to that side. */
export function onSwipe(side: 'left' | 'right', action: () => void): Record<string, (event: TouchEvent) => void> {
  let start: { x: number; y: number; time: number } | undefined;
  return {
    touchstartPassive({ touches, timeStamp, target }) {
      const isFree = touches.length === 1 && !movesSideways(target as Element);
      start = isFree ? { x: touches[0].clientX, y: touches[0].clientY, time: timeStamp } : undefined;
    },
    touchendPassive({ changedTouches: [touch], timeStamp }) {
      if (!start) return;
      const way = (touch.clientX - start.x) * (side === 'left' ? -1 : 1);
      if (way > DISTANCE && way > 2 * Math.abs(touch.clientY - start.y) && timeStamp - start.time < TIME) action();
    },
  };
}

/** Some parts need the finger themselves, such as a slider or a row of buttons wider than the screen. */
function movesSideways(part: Element | null): boolean {
  for (let one = part; one; one = one.parentElement) {
    if (one.matches('input, textarea, ion-range')) return true;
    if (one.scrollWidth > one.clientWidth && /auto|scroll/.test(getComputedStyle(one).overflowX)) return true;
  }
  return false;
}
