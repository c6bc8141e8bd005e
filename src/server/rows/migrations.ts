import type { Migration } from '../store/migrate.ts'

/** Migrations for the rows of all page types. */
export const rowMigrations: readonly Migration[] = [
  {
    name: 'rows',
    sql: `
      CREATE TABLE page_rows (
        id TEXT PRIMARY KEY,
        type TEXT NOT NULL,
        -- The account of the page, copied here so that queries can check it directly.
        account_id TEXT NOT NULL,
        page_id TEXT NOT NULL REFERENCES pages ON DELETE CASCADE,
        position INTEGER NOT NULL,
        created_at TEXT NOT NULL,
        -- The whole row as JSON, in the form of a response.
        body TEXT NOT NULL,
        -- The ids that the row links to, copied from its body.
        goal TEXT,
        event TEXT,
        calendar_page TEXT,
        -- The next repetition of this task.
        next_id TEXT,
        -- When the row was last marked as done. Stays when it is reopened.
        done_at TEXT,
        -- Deleted rows stay for a while, so that undo can restore them completely.
        deleted_at INTEGER
      ) STRICT;
      CREATE INDEX page_rows_in_order ON page_rows (page_id, deleted_at, position);
      CREATE INDEX page_rows_by_birth ON page_rows (account_id, created_at);
      CREATE INDEX page_rows_by_goal ON page_rows (goal) WHERE goal IS NOT NULL;
      CREATE INDEX page_rows_by_event ON page_rows (event) WHERE event IS NOT NULL;
      CREATE INDEX page_rows_by_calendar ON page_rows (calendar_page) WHERE calendar_page IS NOT NULL;
      CREATE INDEX page_rows_deleted ON page_rows (deleted_at) WHERE deleted_at IS NOT NULL;

      CREATE TRIGGER calendar_page_deleted BEFORE DELETE ON pages BEGIN
        UPDATE page_rows SET event = NULL, calendar_page = NULL,
          body = json_set(body, '$.calendar_page_id', NULL, '$.calendar_event_id', NULL)
        WHERE calendar_page = OLD.id AND account_id = OLD.account_id;
      END;
    `,
  },
  {
    name: 'next tasks',
    sql: `UPDATE page_rows SET body = json_set(body, '$.next_task', NULL) WHERE type = 'tasks'`,
  },
  {
    name: 'tasks by the next one',
    sql: 'CREATE INDEX page_rows_by_next ON page_rows (next_id) WHERE next_id IS NOT NULL',
  },
  {
    name: 'what a tick did to its goal',
    sql: 'ALTER TABLE page_rows ADD COLUMN advance TEXT',
  },
  {
    name: 'where rows went',
    sql: `
      -- The id of the row on the page to which it was moved.
      ALTER TABLE page_rows ADD COLUMN moved_to TEXT;
    `,
  },
  {
    name: 'notes by their event',
    sql: `
      UPDATE page_rows SET event = body ->> 'calendar_event_id' WHERE type = 'notes' AND calendar_page IS NOT NULL;
      -- Removes links to events that were deleted together with their whole list.
      UPDATE page_rows SET body = json_set(body, '$.calendar_page_id', NULL, '$.calendar_event_id', NULL)
      WHERE type IN ('tasks', 'notes') AND event IS NOT NULL
        AND NOT EXISTS (SELECT 1 FROM page_rows e WHERE e.id = page_rows.event AND e.deleted_at IS NULL);
    `,
  },
]
