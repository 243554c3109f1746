import type { Echoes } from './echoes.ts';
import type { NotificationRecord } from './history.ts';
import type { Language } from './languages.ts';
import type { Flag, InfoReply, Reply } from './messages.ts';
import type { DeviceListResponse } from './records.ts';
import type { BusinessProfile, InviteStatus, NotificationSwitch, VolumeUnit, WeatherView } from './users.ts';

/** Account, sharing, notifications and the user's settings. */
export interface AccountCommands {
  getAllDevices: undefined;
  /** An invitee adds "#" and its own e-mail to the owner's user name. */
  getNotifications: { username: string };
  deleteNotifications: { username: string };
  getHealthCheckToken: { username: string };
  getImgFileList: { gWcountry: string };
  updateImgFileList: { userId: string; inviteeFlag: Flag; imgF: string[] };
  getImageDetailsUrl: { fileName: string; country: string; lan: string };
  getTestImgFile: undefined;

  addInvitee: NewInvitee | InvitedAgain;
  changeInviteeStatus: StatusByOwner | StatusByInvitee;
  updateInviteeGlist: { email: string; gList: string };
  updateOwnerNote: { ownerUsername: string; note: string };

  changeUsername: { userId: string; username: string };
  changeEmail: { userId: string; email: string };
  changeOwnerName: { ownerName: string; ownerUsername: string; inviteeEmail: string };
  changeBuss: { userId: string } & BusinessProfile & { name?: string };
  deletePlayerId: { username: string; pId: string; userId: string; inviteeLogin: Flag };
  changeUserPara: { inviteeFlag: Flag; userId: string; item: 'tfm' | 'iam'; value: boolean; ownerId: string };
  changeLan: { inviteeFlag: Flag; userId: string; lan: Language; ownerId: string };
  setPushEnabled: { userId: string; pStc: boolean; inviteeFlag: Flag; ownerId: string };
  setPushSwitch: { userId: string; flag: PushSwitch; value: boolean; inviteeFlag: Flag; ownerId: string };
  changeVolU: { userId: string; volU: VolumeUnit; userList: string };
  changeWea: { userId: string; wea: WeatherView; userList: string };
}

export interface AccountReplies {
  /** Without `device` nothing changes. */
  'getAllDevices-res': Partial<DeviceListResponse>;
  /** Newest first. The result "uNotFound" means that there are no notifications. */
  'getNotifications-res': Reply & { record?: NotificationRecord[] };
  'deleteNotifications-res': InfoReply;
  'getHealthCheckToken-res': Reply & { token?: string };
  /** Addresses of pictures, for the country and for all. */
  'getImgFileList-res': { files: string[]; worldFiles: string[]; country: string };
  /** Succeeds with "Success". */
  'getImageDetailsUrl-res': Reply & { url?: string };
  'getTestImgFile-res': { files: string[] };

  'addInvitee-res': Reply;
  'changeInviteeStatus-res': Reply;
  'updateInviteeGlist-res': Reply;
  'updateOwnerNote-res': Reply;

  /** "exist" = somebody else has this name. */
  'changeUsername-res': Reply;
  'changeEmail-res': Reply;
  'changeOwnerName-res': Reply;
  'changeBuss-res': Reply;
  'deletePlayerId-res': unknown;
  'changeUserPara-res': Reply & { item: 'tfm' | 'iam' };
  'changeLan-res': Reply;
  'setPushEnabled-res': Reply;
  'setPushSwitch-res': Reply & { flag: PushSwitch; value: boolean };
  'changeVolU-res': Reply & { volU: VolumeUnit };
  'changeWea-res': Reply & { wea: WeatherView };
}

/** Most of these answers reach the asking phone only. */
export const accountEchoes: Echoes<AccountCommands> = {
  getAllDevices: {},
  getNotifications: {},
  deleteNotifications: {},
  getHealthCheckToken: {},
  getImgFileList: {},
  updateImgFileList: {},
  getImageDetailsUrl: {},
  getTestImgFile: {},

  addInvitee: {},
  changeInviteeStatus: {},
  updateInviteeGlist: {},
  updateOwnerNote: {},

  changeUsername: {},
  changeEmail: {},
  changeOwnerName: {},
  changeBuss: {},
  deletePlayerId: {},
  changeUserPara: { names: 'item' },
  changeLan: {},
  setPushEnabled: {},
  setPushSwitch: { names: 'flag', values: 'value' },
  changeVolU: { values: 'volU' },
  changeWea: { values: 'wea' },
};

/** Every notification but that of a low battery, which has a command of its own. */
type PushSwitch = Exclude<keyof NotificationSwitch, 'pStc'>;

interface NewInvitee {
  userId: string;
  email: string;
  ownerName: string;
  ownerUserName: string;
  gList: string;
  status: 'Invited';
  flag: 'add';
  lan: string;
}

interface InvitedAgain {
  userId: string;
  email: string;
  ownerUserName: string;
  status: 'Invited';
  flag: 'update';
  lan: string;
}

interface StatusByOwner {
  /** The invitee's e-mail, the owner's user name. */
  invitee: string;
  username: string;
  status: Extract<InviteStatus, 'Disabled' | 'Accepted' | 'Deleted' | 'Cancelled'>;
  lan: string;
}

interface StatusByInvitee {
  invitee: string;
  username: string;
  inviteeName: string;
  who: 'invitee';
  status: Extract<InviteStatus, 'Disabled' | 'Accepted' | 'Deleted'>;
  lan: string;
}
