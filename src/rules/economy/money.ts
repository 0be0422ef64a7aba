// Printing money, loans and market prices. Each takes only the figures it needs, so snapshots serve as well.
import { gameConfig } from '@/simulation/config/gameConfig';
import { detMat } from '@/simulation/maths/detMat';

/** Printing must not push the average devastation above this. */
const MAX_DEVASTATION_AFTER_PRINTING = 0.5;
const PRINTING_TOLERANCE = 0.001;
/** 365.25 days. */
const LOAN_YEAR_MS = 31_557_600_000;
const PRICE_PER_PRESSURE = 0.3;
const MIN_MARKET_PRICE = 100;
const SPREAD = { base: 0.1, withoutAccess: 0.5 };

export interface LoanTerms {
  /** 0 when no loan is to be had. */
  loanAmount: number;
  paymentPerResupplyTick: number;
  resupplyTicksLeft: number;
  adjustedInterestRate: number;
}

interface Debtor {
  loans?: readonly unknown[];
  maxLoanCount?: number;
}

export function calculateMoneyPrintingResults({ grossIncome }: { grossIncome?: number }) {
  if (!grossIncome) return { moneyGained: 0, devastationAmount: 0 };
  const devastationAmount = gameConfig.devastationIncreaseFromPrintingMoney;
  const moneyGained = detMat.round(grossIncome * devastationAmount * gameConfig.printingMoneyMultiplier);
  return { moneyGained, devastationAmount };
}

export function canPrintMoney(_country: unknown, averageDevastation?: number | null): boolean {
  const limit = MAX_DEVASTATION_AFTER_PRINTING - gameConfig.devastationIncreaseFromPrintingMoney + PRINTING_TOLERANCE;
  return averageDevastation != null && averageDevastation <= limit;
}

/** The terms of a loan of this amount, or of the usual amount for the country's income. */
export function calculateLoanResults(
  country: { grossIncome?: number; marketAccess?: number; loanInterestRate: number },
  amount?: number,
): LoanTerms {
  if (!country.grossIncome) {
    return { loanAmount: 0, paymentPerResupplyTick: 0, resupplyTicksLeft: 0, adjustedInterestRate: 0 };
  }
  const { loanYears, loanInterestRateMarketAccessPenalty } = gameConfig;
  const rate = country.loanInterestRate * (1 + missingAccess(country) * loanInterestRateMarketAccessPenalty);
  const loanAmount = amount || detMat.round(country.grossIncome * gameConfig.loanAmountIncomeMultiplier);
  const paymentsPerYear = detMat.floor(LOAN_YEAR_MS / gameConfig.tickToRealLifeMs / gameConfig.resupplyTickInterval);
  const yearlyPayment = loanAmount * rate + loanAmount / loanYears;
  return {
    loanAmount,
    paymentPerResupplyTick: detMat.round(yearlyPayment / paymentsPerYear),
    resupplyTicksLeft: paymentsPerYear * loanYears,
    adjustedInterestRate: rate,
  };
}

export function canAffordLoan(country: { netIncome: number }, payment: number): boolean {
  return country.netIncome > payment;
}

export function canTakeMoreLoans(country: Debtor | null | undefined): boolean {
  return getRemainingLoanSlots(country) > 0;
}

export function getRemainingLoanSlots(country: Debtor | null | undefined): number {
  if (!country?.loans) return 0;
  return detMat.max(0, (country.maxLoanCount ?? gameConfig.baseMaxLoanCount) - country.loans.length);
}

/**
 * The price of one lot. Everybody's buying drives it up; poor access to the market widens the spread. A trade moves the
 * price by less than the spread, so that nobody earns by trading to and fro.
 */
export function calculateBuySellMarketPrice(
  country: { marketAccess: number },
  resource: string,
  pressures: Readonly<Record<string, number>>,
  isBuying: boolean,
): number {
  const base = basePriceOf(resource);
  const push = PRICE_PER_PRESSURE * (pressures[resource] ?? 0);
  const price = detMat.max(MIN_MARKET_PRICE, base * detMat.exp(push));
  const spread = SPREAD.base + SPREAD.withoutAccess * missingAccess(country);
  return detMat.round(price * (isBuying ? 1 + spread : 1 - spread));
}

/** Technologies raise the access above the whole. That sells more abroad, but nobody trades or lends below cost. */
const missingAccess = ({ marketAccess = 0 }: { marketAccess?: number }) => detMat.max(0, 1 - marketAccess);

function basePriceOf(resource: string): number {
  if (resource === 'construction') return gameConfig.buyConstructionBasePrice;
  if (resource === 'supplies') return gameConfig.buyMilitarySuppliesBasePrice;
  return gameConfig.marketResources[resource]?.basePrice ?? 0;
}
