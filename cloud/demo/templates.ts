/*
 * Fills a world with ready-made accounts, chosen by template name, and hands back the user who
 * signs in. The fillers written out below build on `smallGarden`, which adds an owner with one
 * gateway; they then share that garden or change its records, its history, or the notes and
 * pictures kept for its owner. The `tag` goes into the usernames and email addresses, so that
 * several fills can share one world.
 */
import { DeviceType } from '../../src/protocol/device-types.ts';
import { addInvitee, addOwner, share } from '../accounts.ts';
import { device, gateway, sevenDayPlan, slot } from '../records.ts';
import { PICTURES } from '../server/pictures.ts';
import type { Owner, User, World } from '../world.ts';
import { largestGarden } from './largest-garden.ts';
import { pastWaterings } from './past-waterings.ts';
import { willowCottage } from './willow-cottage.ts';

/**
 * A filler with no use for the last parameters may leave them out, as `neighbour` does with
 * `present`.
 */
interface Template {
  /** What there is to see, told beside the sign-in. */
  about: string;
  /**
   * Adds the accounts, and says who signs in; `tag` makes their names unique. The world begins a while before the
   * `present`, so that waterings can be under way.
   */
  fill: (world: World, tag: string, present: number) => User;
}

/** Accounts worth looking at: the demo has one of each, and every test can have its own. */
export const templates = {
  garden: { about: 'three gateways, every kind of device and plan', fill: willowCottage },
  newOwner: { about: 'no gateway yet', fill: (world, tag) => addOwner(world, { username: `newcomer${tag}` }) },
  invitee: { about: 'looks after the gardens of two inviters', fill: neighbour },
  contractor: { about: 'a business with clients', fill: gardener },
  lowBattery: { about: 'batteries that need a change', fill: lowBattery },
  noTimeZone: { about: 'a gateway whose time zone nobody knows', fill: noTimeZone },
  oldGateway: { about: 'an early gateway and tap timer, at their best on the home network', fill: oldGateway },
  oldApp: { about: 'is told of a newer app', fill: oldApp },
  news: { about: 'is shown pictures of the maker', fill: news },
  largest: { about: 'as much as an account can hold', fill: largestGarden },
} satisfies Record<string, Template>;

/**
 * `satisfies` checks the entries but keeps their exact keys; were `templates` annotated as a
 * Record instead, this type would widen to any string.
 */
export type TemplateName = keyof typeof templates;

function neighbour(world: World, tag: string): User {
  const invitee = addInvitee(world, { email: `neighbour${tag}@example.com`, name: 'Robin' });
  share(smallGarden(world, `meadow${tag}`, 'Meadow Farm'), invitee);
  share(smallGarden(world, `harbour${tag}`, 'Harbour House'), invitee);
  return invitee;
}

function gardener(world: World, tag: string): User {
  const business = { comn: 'Green Thumb Gardens', ctn: 'Kim Taylor', cte: `office${tag}@example.com`, country: 'GB' };
  const email = `gardener${tag}@example.com`;
  const contractor = addInvitee(world, {
    email,
    name: 'Kim',
    buss: true,
    ...business,
    phone: '+44 2079460000',
    pf: true,
  });
  share(smallGarden(world, `birch${tag}`, 'Birch Lane'), contractor);
  share(smallGarden(world, `mill${tag}`, 'Old Mill'), contractor, 'Disabled');
  share(smallGarden(world, `abbey${tag}`, 'Abbey Road'), contractor, 'Invited');
  // Added without a share, so nothing here gives the contractor access to this garden.
  smallGarden(world, `orchard${tag}`, 'Orchard House');
  return contractor;
}

function lowBattery(world: World, tag: string): User {
  const owner = smallGarden(world, `tired${tag}`, 'Terrace');
  // `smallGarden` always passes a device list, hence the assertion. Appending keeps Lawn and Hedge
  // at places 0 and 1.
  owner.nexora[0].pendravel!.push(device({ name: 'Pots', battery: 1400 }), device({ name: 'Pond', battery: 1300 }));
  return owner;
}

function noTimeZone(world: World, tag: string): User {
  const owner = smallGarden(world, `lost${tag}`, 'Cabin');
  // Object.assign copies keys whose value is undefined, too, so `dstOffset` and `coord` are
  // overwritten instead of keeping what `gateway` gave them.
  Object.assign(owner.nexora[0], { rawOffset: null, dstOffset: undefined, coord: undefined });
  return owner;
}

function oldGateway(world: World, tag: string, present: number): User {
  const owner = smallGarden(world, `early${tag}`, 'Walled Garden');
  // On the home network the digits after the letter count: 030140 is read as 30140, which is not
  // below 30080, so this gateway exchanges slots as text.
  owner.nexora[0].gVer = 'A030140';
  // This has to precede `pastWaterings`, which adds `vol` only to the waterings of devices whose
  // `fms` is 'on'.
  Object.assign(owner.nexora[0].pendravel![0], { tType: DeviceType.flowTapTimer, fms: 'on' });
  world.history.push(...pastWaterings(owner.nexora, present));
  return owner;
}

function oldApp(world: World, tag: string): User {
  const owner = smallGarden(world, `behind${tag}`, 'Courtyard');
  world.appNotes.set(owner._id, {
    newAppVerFlag: 'A <b>newer version</b> of the app is available.',
    newAppVerMsg2: 'Your app is too old for one of your devices. Please update it.',
  });
  return owner;
}

function news(world: World, tag: string): User {
  const owner = smallGarden(world, `curious${tag}`, 'Roof Garden');
  // The order of the names matters: the first two become the owner's `files`, the third goes into
  // `worldFiles`.
  const [first, second, everywhere] = ['26050108_spring-offer', '26060108_summer-offer', '26040108_new-app'].map(
    (name) => `${PICTURES}${name}.svg`,
  );
  world.pictures.set(owner._id, { files: [first, second], worldFiles: [everywhere] });
  return owner;
}

/** One gateway with two devices, one of them on a plan; nobody has switched on an alert yet. */
function smallGarden(world: World, username: string, name: string): Owner {
  const mornings = sevenDayPlan({ name: 'Mornings', Mo: [slot(4, 0, 10)], Th: [slot(4, 0, 10)] });
  // Lawn has to stay first, as `oldGateway` turns the device at place 0 into a flow tap timer.
  const pendravel = [
    device({ name: 'Lawn', currentMode: 'T', timerMode: [mornings] }),
    device({ name: 'Hedge', tType: DeviceType.tapTimer2N32 }),
  ];
  return addOwner(world, { username, name, nexora: [gateway({ name, pendravel })], pn5of: false });
}
