import type { AlertEmailsProps } from '@/alarms/alerts/alert-emails';
import type { CalibrationProps } from '@/alarms/flow/calibration';
import type { TextQuestionProps } from '@/app/input/ask-for-text';
import type { DatePickerProps } from '@/app/input/date-picker';
import type { TimePickerProps } from '@/app/input/time-picker';
import type { DeviceFormProps } from '@/app/screen/forms';
import type { LanguageChoiceProps } from '@/auth/first-start';
import type { SignOutProps } from '@/auth/sign-out';
import type { ButtonLockoutProps } from '@/devices/details/manual-button';
import type { TimeZoneProps } from '@/devices/gateway/time-zone';
import type { ChooseValveProps } from '@/devices/inventory/add-device';
import type { GatewayPlaceProps } from '@/devices/inventory/gateway-place';
import type { MoveDeviceProps } from '@/devices/inventory/move-device';
import type { DayDetailsProps } from '@/history/waterings/day-details';
import type { RainThresholdsProps } from '@/history/weather/rain-skip';
import type { TemperatureRulesProps } from '@/history/weather/temperature';
import type { BusinessProfileProps } from '@/options/business';
import type { SelectGatewaysProps } from '@/options/invitees';
import type { ChangePasswordProps } from '@/options/password';
import type { OverlappedPlansProps } from '@/plans/checks/interval-refusals';
import type { EditSlotProps, OverlapNoticeProps } from '@/plans/editor/draft-slots';
import type { IntervalStartProps } from '@/plans/editor/interval-start';
import type { PlanDetailsProps } from '@/plans/modes/mode-actions';
import type { OneDayPlanProps } from '@/plans/overview/overview';
import type { PauseHoursProps } from '@/plans/pause/pause-length';
import type { PausePlansProps } from '@/plans/pause/pausing';
import type { InstantNoticeProps } from '@/watering/instant/instant-notice';

// The other folders open these pop-ups by name alone. This list lets the compiler check what they give to a pop-up, and
// what they expect back.

interface PlainProps {
  close: () => void;
}

declare module '@/app/screen/pop-ups' {
  interface PopUps {
    'time-picker': TimePickerProps;
    'show-info-location-modal': PlainProps;
    'list-nexora-modal': PlainProps;
    'list-all-watering-pn-modal': PlainProps;
    'show-instant-mode': PlainProps;
    'instant-watering-response': InstantNoticeProps;
    'show-more-icon': PlainProps;
    'show-more-chain-watering': PlainProps;
    'language-selection-popup': LanguageChoiceProps;
    'terms-of-service-modal': PlainProps;
    'privacy-policy-modal': PlainProps;
    'sign-out': SignOutProps;
    'switch-user': PlainProps;
    'text-question': TextQuestionProps;
    'change-password': ChangePasswordProps;
    'business-profile': BusinessProfileProps;
    'select-gateway-popup': SelectGatewaysProps;
    'help-popover': PlainProps;
    'contact-popover': PlainProps;
    'notification-type-popover': PlainProps;
    'flow-rate-display-modal': PlainProps;
    showAdImage: PlainProps;
    'set-nexora-localtime-modal': TimeZoneProps;
    'edit-gateway-location-modal': GatewayPlaceProps;
    openChildLockModal: ButtonLockoutProps;
    'choose-valve-modal': ChooseValveProps;
    'move-pendravel': MoveDeviceProps;
    'edit-watering-slot': EditSlotProps;
    'copy-time-slot': PlainProps;
    'overlapped-time-slot': OverlapNoticeProps;
    'display-timer-modal': PlanDetailsProps;
    'date-picker': DatePickerProps;
    'watering-history-range-popover': PlainProps;
    'watering-details-modal': DayDetailsProps;
    'show-history-btns': PlainProps;
    'set-alarm-email-modal': AlertEmailsProps;
    'calibrate-flow-meter': CalibrationProps;
    'edit-zone-valve-modal': DeviceFormProps;
    'edit-safp-modal': DeviceFormProps;
    'overlapped-interval-slots': OverlappedPlansProps;
    'save-interval-slot-modal': IntervalStartProps;
    'one-day-plan': OneDayPlanProps;
    'pause-plan-modal': PausePlansProps;
    'edit-pause-duration-modal': PauseHoursProps;
    'edit-rain-threshold-popup': RainThresholdsProps;
    'edit-temp-threshold-popup': TemperatureRulesProps;
    'local-list-nexora-modal': PlainProps;
  }
}
