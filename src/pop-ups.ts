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
    'location-info': PlainProps;
    'gateway-list': PlainProps;
    'watering-now': PlainProps;
    'instant-dialog': PlainProps;
    'instant-notice': InstantNoticeProps;
    'more-menu': PlainProps;
    'batch-list': PlainProps;
    'language-choice': LanguageChoiceProps;
    'terms-of-service': PlainProps;
    'privacy-policy': PlainProps;
    'sign-out': SignOutProps;
    'switch-user': PlainProps;
    'text-question': TextQuestionProps;
    'change-password': ChangePasswordProps;
    'business-profile': BusinessProfileProps;
    'select-gateways': SelectGatewaysProps;
    'help-menu': PlainProps;
    'contact-menu': PlainProps;
    'notification-kinds': PlainProps;
    'flow-rate-info': PlainProps;
    'in-app-image': PlainProps;
    'time-zone': TimeZoneProps;
    'gateway-place': GatewayPlaceProps;
    'button-lockout': ButtonLockoutProps;
    'choose-valve': ChooseValveProps;
    'move-device': MoveDeviceProps;
    'edit-slot': EditSlotProps;
    'copy-slots': PlainProps;
    'overlap-notice': OverlapNoticeProps;
    'plan-details': PlanDetailsProps;
    'date-picker': DatePickerProps;
    'history-range': PlainProps;
    'day-details': DayDetailsProps;
    'history-menu': PlainProps;
    'alert-emails': AlertEmailsProps;
    'calibrate-flow-meter': CalibrationProps;
    'zone-valves': DeviceFormProps;
    'anti-freeze': DeviceFormProps;
    'overlapped-plans': OverlappedPlansProps;
    'interval-start': IntervalStartProps;
    'one-day-plan': OneDayPlanProps;
    'pause-plans': PausePlansProps;
    'pause-hours': PauseHoursProps;
    'rain-thresholds': RainThresholdsProps;
    'temperature-rules': TemperatureRulesProps;
    'local-gateway-list': PlainProps;
  }
}
