/*
 * Gathers the classes of the simulation, its rules, the computer players, the server and the
 * client into one frozen table, keyed by class name. It holds the classes themselves and not
 * copies, so a method replaced on a prototype here is replaced for the running game. Instances
 * that already exist follow too, since they look their methods up on the prototype at each call.
 */
import { AiActor } from '@/ai/AiActor';
import { AiDirector } from '@/ai/AiDirector';
import { AirUnitsAi } from '@/ai/air/AirUnitsAi';
import { DiplomacyAi } from '@/ai/diplomacy/DiplomacyAi';
import { Action } from '@/ai/economy/Action';
import { EconomyAi } from '@/ai/economy/EconomyAi';
import { TroopsAi } from '@/ai/land/TroopsAi';
import { ManpowerAi } from '@/ai/ManpowerAi';
import { NavalInvasionAi } from '@/ai/naval/invasion/NavalInvasionAi';
import { NavalUnitsAi } from '@/ai/naval/NavalUnitsAi';
import { NukeAi } from '@/ai/nuclear/NukeAi';
import { ArmyController } from '@/client/armies/ArmyController';
import { CountryController } from '@/client/countries/CountryController';
import { ClientGame } from '@/client/game/ClientGame';
import { Camera } from '@/client/input/camera/Camera';
import { InputManager } from '@/client/input/InputManager';
import { UiController } from '@/client/interfaceBridge/UiController';
import { ProvinceGraphics } from '@/client/map/ProvinceGraphics';
import { BattleSpriteController } from '@/client/units/battles/BattleSpriteController';
import { MovementArrow } from '@/client/units/MovementArrow';
import { UnitController } from '@/client/units/UnitController';
import { UnitLabel } from '@/client/units/UnitLabel';
import { BuildProcessor } from '@/rules/construction/BuildProcessor';
import { DiplomacyProcessor } from '@/rules/diplomacy/DiplomacyProcessor';
import { ResourcesProcessor } from '@/rules/economy/ResourcesProcessor';
import { GameEventProcessor } from '@/rules/events/GameEventProcessor';
import { TechProcessor } from '@/rules/technology/TechProcessor';
import { RandomCivilWarsProcessor } from '@/rules/upheaval/RandomCivilWarsProcessor';
import { ServerGame } from '@/server/game/ServerGame';
import { GlobalAi } from '@/simulation/analysis/GlobalAi';
import { AirBattle } from '@/simulation/battles/AirBattle';
import { Battle } from '@/simulation/battles/Battle';
import { BombingBattle } from '@/simulation/battles/BombingBattle';
import { LandBattle } from '@/simulation/battles/LandBattle';
import { NavalBattle } from '@/simulation/battles/NavalBattle';
import { Country } from '@/simulation/countries/Country';
import { GameProcessor } from '@/simulation/GameProcessor';
import { Pathfinder } from '@/simulation/movement/Pathfinder';
import { Province } from '@/simulation/provinces/Province';
import { Unit } from '@/simulation/units/Unit';
import {
  AircraftCarrierUnit,
  AntiAirUnit,
  AntiTankUnit,
  ArtilleryUnit,
  AtomicBombUnit,
  BomberUnit,
  CarrierFighterUnit,
  CustomUnit,
  FighterUnit,
  InfantryUnit,
  LandingCraftUnit,
  MotorizedUnit,
  TankUnit,
  WarshipUnit,
} from '@/simulation/units/unitTypes';
import { War } from '@/simulation/wars/War';

/**
 * Freezing is shallow: no entry can be added, removed or exchanged, but the prototypes stay open
 * to change, which is what wrapping needs. The keys are the names that mods use, so renaming a
 * class and its entry breaks the mods that ask for the old name. A method wrapped on a base class
 * also reaches the classes that extend it, unless they override it. Code that has kept a direct
 * reference to the earlier function, or an instance with an own property of that name, passes the
 * wrapper by.
 */
export const classes = Object.freeze({
  GameProcessor,
  Country,
  Province,
  Unit,
  InfantryUnit,
  MotorizedUnit,
  TankUnit,
  ArtilleryUnit,
  AntiAirUnit,
  AntiTankUnit,
  FighterUnit,
  CarrierFighterUnit,
  BomberUnit,
  AtomicBombUnit,
  WarshipUnit,
  AircraftCarrierUnit,
  LandingCraftUnit,
  CustomUnit,
  Battle,
  LandBattle,
  AirBattle,
  NavalBattle,
  BombingBattle,
  War,
  BuildProcessor,
  ResourcesProcessor,
  TechProcessor,
  GameEventProcessor,
  RandomCivilWarsProcessor,
  DiplomacyProcessor,
  AiActor,
  GlobalAi,
  AiDirector,
  EconomyAi,
  DiplomacyAi,
  TroopsAi,
  AirUnitsAi,
  NavalUnitsAi,
  NavalInvasionAi,
  NukeAi,
  ManpowerAi,
  Action,
  Pathfinder,
  ServerGame,
  ClientGame,
  UnitController,
  CountryController,
  ArmyController,
  InputManager,
  UiController,
  BattleSpriteController,
  UnitLabel,
  MovementArrow,
  Camera,
  ProvinceGraphics,
});
