/*
 * Stores batches, either for one gateway or across several. The rows of a batch go into the
 * devices, while its index, name and flags go to the gateway or, for a batch across gateways, to
 * the owner. Rows are kept first, so a refused batch leaves the names and flags as they were. All
 * phones hear of each change.
 */
import type { BatchFields, ChainDataSet } from '../../src/protocol/records.ts';
import { findGateway } from '../find.ts';
import { toAll, type Caller } from '../server/phones.ts';
import { need, type Answers } from './answer.ts';

/** Devices that start at once or in their turns. The phone starts them itself, once the batch is saved. */
export const batches = {
  saveChainMode({ gMacaddr, chainMode, pnIndex, chainIdx, chainName, chainSCone }, who) {
    const gateway = findGateway(who, { gMacaddr });
    keepRows(who, [{ gMacaddr, chainMode, pnIndex }], chainIdx);
    Object.assign(gateway, { chainIdx, chainName, chainSC: withFlag(gateway, chainIdx, chainSCone) });
    const batch = { gMacaddr, chainMode, pnIndex, chainIdx, chainName, chainSCone };
    toAll(who, 'saveChainMode-res', { result: 'Succeed', ...batch });
  },

  saveAllChainMode({ dataSet, chainIdx, chainName }, who) {
    keepRows(who, dataSet, chainIdx);
    Object.assign(who.owner, { chainIdx, chainName });
    toAll(who, 'saveAllChainMode-res', { result: 'Succeed', dataSet, chainIdx, chainName });
  },

  editChainSc({ gId, chainSC }, who) {
    const gateway = findGateway(who, { gId });
    gateway.chainSC = chainSC;
    toAll(who, 'editChainSc-res', { result: 'Succeed', gMacaddr: gateway.macaddr, chainSC });
  },

  editChainScAll({ chainSC }, who) {
    who.owner.chainSC = chainSC;
    toAll(who, 'editChainScAll-res', { result: 'Succeed', chainSC });
  },
} satisfies Answers;

/** Keeps the rows of all gateways, or refuses them all. */
function keepRows(who: Caller, sets: Omit<ChainDataSet, 'gIndex'>[], batch: number): void {
  // Pairs each row with its device: pnIndex[i] is the position in pendravel of the device that
  // chainMode[i] is for.
  const rows = sets.flatMap(({ gMacaddr, chainMode, pnIndex }) => {
    const { pendravel = [] } = findGateway(who, { gMacaddr });
    return chainMode.map((row, index) => ({ row, device: pendravel[pnIndex[index]] }));
  });
  // Batches are numbered 0 to 3. One position without a device refuses the whole set, and nothing
  // has been written by then.
  need(batch >= 0 && batch < 4 && rows.every(({ device }) => device));
  for (const { row, device } of rows) (device.chainMode ??= [])[batch] = row;
}

/**
 * Returns a new list that is long enough for the batch, with null for flags not yet set. From
 * [true], batch 2 and false it makes [true, null, false].
 */
const withFlag = ({ chainSC = [] }: BatchFields, batch: number, flag: boolean): BatchFields['chainSC'] =>
  Array.from({ length: Math.max(chainSC.length, batch + 1) }, (_, index) =>
    index === batch ? flag : (chainSC[index] ?? null),
  );
