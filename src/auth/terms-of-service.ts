/*
 * Holds the terms of service as plain data, without any markup, for a screen to lay out. The text
 * is put together once, when the module loads, from fixed English sentences and three values out
 * of `settings`. Sections and paragraphs stand in reading order, so moving an entry moves it for
 * the reader too.
 */
import { settings } from '@/services/settings';

/** A text of the maker's in English, whatever the app's language; a list of paragraphs gets letters. */
export interface LegalText {
  title: string;
  /**
   * A string is one paragraph, and a nested array is a list between paragraphs. 'Responsible Use'
   * has all of this: an opening sentence, a list of six duties, and a closing sentence. A section
   * with a single paragraph still needs the array around it.
   */
  sections: { heading: string; text: (string | string[])[] }[];
  /**
   * The label for closing the text belongs to the text itself, so it stays English along with it
   * and does not follow the language of the app.
   */
  close: string;
}

/**
 * Read once at loading: a later change to `settings` would not reach sentences that are already
 * built. Each of the three must have a value, as a template string would print a missing one as
 * 'undefined' in the middle of a sentence.
 */
const { companyName, webSite, enquiryEmail } = settings;

/**
 * Paragraphs that name the company, the web site or the e-mail address are template strings; in
 * ordinary quotes the placeholder would appear literally. Some sentences describe the app itself,
 * such as the link on the start screen for closing an account, and must change together with it.
 * The day on which the terms take effect is fixed text in the introduction, so nothing updates it
 * when the wording changes.
 */
export const termsOfService: LegalText = {
  title: 'Terms of Service',
  close: 'Close',
  sections: [
    {
      heading: 'Introduction',
      text: [
        `These terms apply between you and ${companyName} ("we") whenever you use the ${companyName} app, our web site ${webSite} and the cloud service that connects them with your gateways and watering devices (together "the service"). They take effect on 1 January 2026.`,
        'By creating an account or using the service you accept these terms. If you do not accept them, please do not use the service. We may change them; the version shown in the app is the one in force, and we tell you about important changes before they apply.',
      ],
    },
    {
      heading: 'Responsible Use',
      text: [
        'The service is there to plan, start, stop and watch the watering of gardens and other planted land. When you use it, you agree to the following:',
        [
          'The information in your account is true, and you keep it up to date.',
          'You keep your password to yourself, and tell us without delay if somebody else may know it.',
          'You control only gateways and devices that are yours, or whose owner has shared them with you.',
          'You follow the laws and the water restrictions that hold where your devices stand.',
          'You do not disturb the service, get around its safeguards, or use it to harm people, property or other systems.',
          'You look after your watering system yourself: you check valves, hoses and batteries regularly, and you do not leave watering unattended where a fault could cause serious damage.',
        ],
        'You answer for what happens under your account, and for what the people with whom you share your gateways do with them.',
      ],
    },
    {
      heading: 'Privacy',
      text: [
        'Our privacy policy explains which data we collect, what we use them for and how we protect them. It is part of these terms.',
      ],
    },
    {
      heading: 'Limitation of Liability',
      text: [
        'The service depends on batteries, radio links, your Internet connection and the services of others. We work to keep it available, but cannot promise that every command, report or notification arrives, or arrives in time. Weather data are forecasts and may be wrong.',
        `As far as the law allows, ${companyName} is not liable for indirect losses, such as lost plants, the cost of water or damage by water, that result from using the service or from not being able to use it. Nothing in these terms limits a liability that the law does not allow us to limit.`,
      ],
    },
    {
      heading: 'Intellectual Property',
      text: [
        `The app, the web site, their texts, pictures and trademarks belong to ${companyName} or to those who have licensed them to us. You may use them to run your own watering system. You may not copy, change, sell or take them apart, except where the law gives you that right.`,
      ],
    },
    {
      heading: 'Termination of Use',
      text: [
        "You may stop using the service and close your account at any time; the app's start screen has a link for that. We may suspend or close an account that breaks these terms, or end the service as a whole. Unless there is an urgent reason, we tell you in advance.",
      ],
    },
    {
      heading: 'Governing Law',
      text: [
        `These terms are governed by the law of the country in which ${companyName} has its registered office. The rights that consumer law gives you where you live stay untouched.`,
      ],
    },
    {
      heading: 'Guarantee',
      text: [
        `The guarantee that comes with your gateways and watering devices covers the devices themselves; its conditions are in their packaging and on ${webSite}. The app and the cloud service are provided as they are, without a guarantee of their own beyond what the law requires.`,
      ],
    },
    {
      heading: 'Contact',
      text: [`If you have questions about these terms, please write to ${enquiryEmail}.`],
    },
  ],
};
