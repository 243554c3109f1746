/** Limits of the direct access. They are fixed: the server's own don't hold here. */
export const limits = {
  /** Battery readings: low up to this one, and too low to move a valve below this one. */
  ADC_Low2: 1350,
  ADC_Lowest: 1310,
  /** A plan and an instant watering have fewer pieces than this, each pulse counted. */
  slotCnt: 100,
} as const;

/** Gateway firmware that takes slots as text, and, above the second, wants to know where eco watering begins and ends. */
export const gVerSlotString = 30080;
export const gVerEcoMarks = 30116;
