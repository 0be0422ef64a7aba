import type { UnitCategory } from '@/simulation/kinds';
import type {
  ArmyAssignments,
  NavalInvasionThreat,
  RestorableArmyState,
  SerializedArmyState,
  UnitAssignments,
} from '../../snapshots/armies';

/** Between the army panel, the map and the automation. */
export interface ArmyEvents {
  'army-panel-ready': [];
  'army-assignments-updated': [assignments: ArmyAssignments];
  'army-select-units': [
    request: { armyId: string; unitAssignments: UnitAssignments; category: UnitCategory; shiftKey?: boolean },
  ];
  'army-start-country-selection': [];
  'army-end-country-selection': [];
  /** Answered before the emit returns, if there is a panel. */
  'army-state-serialize-request': [request: { respond: (state: SerializedArmyState) => void }];
  'army-state-restore': [state: RestorableArmyState];
  'naval-invasion-warning': [threats: NavalInvasionThreat[]];
  /** Asks the player whether to disband all selected units. */
  'unit-control-disband-request': [];
}
