import type { Component } from 'vue';

export interface SettingsSection {
  titleKey: string;
  component: Component;
}

const sections: SettingsSection[] = [];

/** The live list, in the order of registration. */
export const getModSettingsSections = () => sections;
