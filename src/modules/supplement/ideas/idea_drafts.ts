import type { InspirationModel } from '@/models/inspiration_model';

/** How the names of all drafts of a stored idea begin. They end with it. */
export const ideaDrafts = ({ noteId, id }: InspirationModel) => `note/${noteId}/idea/${id}/` as const;
