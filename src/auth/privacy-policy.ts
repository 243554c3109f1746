/*
 * Builds the privacy policy as plain data in the `LegalText` shape that it shares with the terms
 * of service: a title, a label for closing, and sections in reading order. The company's name, web
 * site and enquiry address are filled in from the settings, while the rest is fixed English text
 * that doesn't go through `Lan` and so stays the same in every language.
 */
import { settings } from '@/services/settings';
import type { LegalText } from './terms-of-service';

/**
 * Read once, when the module is first loaded. The texts below are put together at that same
 * moment, so a later change of these settings would not reach them.
 */
const { companyName, webSite, enquiryEmail } = settings;

/**
 * An entry of `text` is a string or a nested array. The one nested array, under "How We Share
 * Data", holds three items that complete the sentence before it, so the two must stay together and
 * in this order. Some statements describe what the sign-up code does, such as sending the
 * gateway's ID, the language and the push ID, or keeping the password in the phone's secure store;
 * a change there may need a change of wording here.
 */
export const privacyPolicy: LegalText = {
  title: 'Privacy Policy',
  close: 'Close',
  sections: [
    {
      heading: 'Definitions',
      text: [
        `"We" are ${companyName}. "The service" is the ${companyName} app, our web site ${webSite} and the cloud service behind them. "Personal data" are all data that say something about you, or that can be traced back to you.`,
      ],
    },
    {
      heading: 'How We Collect Data',
      text: [
        'You give us some data yourself when you create an account, sign in, share a gateway or write to us: your user name, name, e-mail address and password, the ID of your gateway, and, for contractors, the details of the business.',
        'With your permission the app reads the position of your phone once, when you register or move a gateway. We keep only the approximate place, never the street and house number.',
        'Your gateways and watering devices report what they do: waterings, water volumes, battery and signal levels, faults. Your phone reports its model, its system version, the version of the app, its language, an ID that tells your phone from others, and the ID under which it receives push notifications.',
      ],
    },
    {
      heading: 'How We Use Data',
      text: [
        'We use your data to run your account and carry out your commands, to work out the local time and the weather forecast of your gateways, to send you the notifications that you have switched on, to help you when you ask, and to find faults and improve the service.',
      ],
    },
    {
      heading: 'How We Secure Data',
      text: [
        'Data travel encrypted between your phone and our servers. Only staff who need them for their work have access to them. The app keeps your password in the secure store of your phone, and only as long as you let it sign you in automatically.',
        'No system is perfectly safe. If your data are ever at risk, we tell you and the authorities as the law requires.',
      ],
    },
    {
      heading: 'How We Share Data',
      text: [
        'We do not sell your data. We pass on only what is necessary:',
        [
          'to the people with whom you share a gateway: its data, your name and your e-mail address;',
          'to companies that work for us, such as those that host our servers, deliver notifications, provide maps and weather data;',
          'to authorities, where the law obliges us to.',
        ],
        'Contractors decide for themselves whether their business details appear in our public list.',
      ],
    },
    {
      heading: 'Closing Terms',
      text: [
        'You may ask us which data we hold about you, have them corrected, or have them deleted together with your account. We keep data only as long as your account exists, or as long as the law requires. When this policy changes, the new version appears here.',
      ],
    },
    {
      heading: 'Contact',
      text: [`If you have questions about your data, please write to ${enquiryEmail}.`],
    },
  ],
};
