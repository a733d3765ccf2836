package study.companion;

import android.content.Context;
import android.database.sqlite.SQLiteDatabase;
import android.database.sqlite.SQLiteException;
import android.database.sqlite.SQLiteStatement;
import android.util.Log;
import java.io.File;

/**
 * On a nearly full phone the web view deletes what pages have stored, but for those marked as persistent. A page can't
 * ask it for that mark. Here the only page is this application, and what it has stored are the student's notes.
 */
final class KeptStorage {

    /** Before Android 14, SQLite can read the list only after this. */
    private static final String READ_NEWER_TABLES = "PRAGMA writable_schema = ON";
    private static final String OPEN = "ATTACH ? AS list";
    private static final String MARK = "UPDATE list.buckets SET persistent = 1";
    /** The web view begins to delete at 2 GB. */
    private static final long LITTLE_SPACE = 3L << 30;

    private static boolean isTried = false;
    private static boolean isMarked = false;

    /**
     * Works only before the first web view is made, and from the second start on: the first one makes the list. Once a
     * process has a web view, nobody else in it may open the list: the two would write over each other.
     */
    static void mark(Context context) {
        if (isTried) return;
        isTried = true;
        File list = new File(context.getDataDir(), "app_webview/Default/WebStorage/QuotaManager");
        if (!list.exists()) return;
        // Opened by itself, the list would be read too early, and changed to suit Android. After a failure, Android would
        // delete it, unless told what else to do.
        int flags = SQLiteDatabase.CREATE_IF_NECESSARY;
        try (SQLiteDatabase database = SQLiteDatabase.openDatabase(":memory:", null, flags, (unreadable) -> {})) {
            database.execSQL(READ_NEWER_TABLES);
            try (SQLiteStatement open = database.compileStatement(OPEN)) {
                open.bindString(1, list.getPath());
                open.execute();
            }
            try (SQLiteStatement mark = database.compileStatement(MARK)) {
                isMarked = mark.executeUpdateDelete() > 0;
            }
        } catch (SQLiteException error) {
            Log.w("KeptStorage", "The storage could not be marked", error);
        }
    }

    static boolean isAtRisk(Context context) {
        return !isMarked && context.getDataDir().getUsableSpace() < LITTLE_SPACE;
    }

    private KeptStorage() {}
}
