/*
 * Registers the about feature with a services function that finds the DocumentService in the
 * registry.
 */
import type { FeatureRegistration } from '@/core/feature_registration';
import { registry } from '@/core/registry';
import { DocumentService } from './document_service';

export const registration: FeatureRegistration = {
  services: () => registry.find(DocumentService),
};
