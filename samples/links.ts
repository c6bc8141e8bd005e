/** An example row in the server's form. */
export type SampleRow = Record<string, unknown> & { id: string; created_at: string; is_sample: true }
