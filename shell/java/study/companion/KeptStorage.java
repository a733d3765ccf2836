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

    private static final String MARK = "UPDATE buckets SET persistent = 1";
    /** The web view begins to delete at 2 GB. */
    private static final long LITTLE_SPACE = 3L << 30;

    /** Holds until the process ends, and with it the web view, which keeps its list to itself. */
    private static boolean isMarked = false;

    /** Works only before the first web view is made, and from the second start on: the first one makes the list. */
    static void mark(Context context) {
        File list = new File(context.getDataDir(), "app_webview/Default/WebStorage/QuotaManager");
        if (isMarked || !list.exists()) return;
        // Android would add a table of its own to the list, and delete a list that it can't read. Before Android 14 it can't.
        int flags = SQLiteDatabase.OPEN_READWRITE | SQLiteDatabase.NO_LOCALIZED_COLLATORS;
        try (
            SQLiteDatabase database = SQLiteDatabase.openDatabase(list.getPath(), null, flags, (unreadable) -> {});
            SQLiteStatement statement = database.compileStatement(MARK)
        ) {
            isMarked = statement.executeUpdateDelete() > 0;
        } catch (SQLiteException error) {
            Log.w("KeptStorage", "The storage could not be marked", error);
        }
    }

    static boolean isAtRisk(Context context) {
        return !isMarked && context.getDataDir().getUsableSpace() < LITTLE_SPACE;
    }

    private KeptStorage() {}
}
