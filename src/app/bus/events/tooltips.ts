import type { BuildTooltipItem } from '../../snapshots/buildMenu';
import type { BasicTooltipContent, RichTooltipSegment, TooltipRequest } from '../../snapshots/tooltips';

/** One tooltip of each kind serves the whole screen. */
export interface TooltipEvents {
  'show-basic-tooltip': [content: BasicTooltipContent];
  'hide-basic-tooltip': [];
  'show-rich-tooltip': [lines: RichTooltipSegment[][]];
  'hide-rich-tooltip': [];
  'show-tooltip': [request: TooltipRequest];
  'hide-tooltip': [];
  'show-build-tooltip': [request: { item: BuildTooltipItem; buttonElement: Element }];
  'update-build-tooltip': [item: BuildTooltipItem];
  'hide-build-tooltip': [];
}
