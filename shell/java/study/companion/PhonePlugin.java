package study.companion;

import android.Manifest;
import android.app.ActivityManager;
import android.content.ComponentCallbacks2;
import android.content.ContentResolver;
import android.content.ContentValues;
import android.content.Intent;
import android.content.res.Configuration;
import android.net.Uri;
import android.os.Environment;
import android.provider.MediaStore;
import android.provider.Settings;
import android.util.Base64;
import android.util.Log;
import com.getcapacitor.JSObject;
import com.getcapacitor.Plugin;
import com.getcapacitor.PluginCall;
import com.getcapacitor.PluginMethod;
import com.getcapacitor.annotation.CapacitorPlugin;
import com.getcapacitor.annotation.Permission;
import java.io.File;
import java.io.IOException;
import java.io.OutputStream;
import java.util.Objects;

/** What the application asks of the phone and no package does. `src/platform/shell/phone_plugin.ts` is its other end. */
@CapacitorPlugin(name = "Phone", permissions = @Permission(alias = "camera", strings = { Manifest.permission.CAMERA }))
public class PhonePlugin extends Plugin implements ComponentCallbacks2 {

    @Override
    public void load() {
        getContext().getApplicationContext().registerComponentCallbacks(this);
        deleteTakenPhotos();
    }

    @Override
    protected void handleOnDestroy() {
        getContext().getApplicationContext().unregisterComponentCallbacks(this);
    }

    /** The shell leaves a copy of each photo that the page has had taken. */
    private void deleteTakenPhotos() {
        File folder = getContext().getExternalFilesDir(Environment.DIRECTORY_PICTURES);
        File[] photos = folder == null ? null : folder.listFiles();
        if (photos == null) return;
        for (File photo : photos) photo.delete();
    }

    @Override
    public void onTrimMemory(int level) {
        // An application that was only left is told, too.
        if (level >= TRIM_MEMORY_RUNNING_LOW && level != TRIM_MEMORY_UI_HIDDEN) onLowMemory();
    }

    @Override
    public void onLowMemory() {
        notifyListeners("memoryPressure", new JSObject());
    }

    @Override
    public void onConfigurationChanged(Configuration configuration) {}

    /** Android first asks the student, and tells nobody what the answer was. */
    @PluginMethod
    public void pinScreen(PluginCall call) {
        onScreen(call, () -> getActivity().startLockTask());
    }

    @PluginMethod
    public void unpinScreen(PluginCall call) {
        onScreen(call, () -> {
            if (isPinned()) getActivity().stopLockTask();
        });
    }

    @PluginMethod
    public void isScreenPinned(PluginCall call) {
        call.resolve(new JSObject().put("value", isPinned()));
    }

    private boolean isPinned() {
        ActivityManager manager = getContext().getSystemService(ActivityManager.class);
        return manager.getLockTaskModeState() != ActivityManager.LOCK_TASK_MODE_NONE;
    }

    /** Needs no permission: the picture is the application's own. */
    @PluginMethod
    public void savePicture(PluginCall call) {
        ContentResolver gallery = getContext().getContentResolver();
        String album = getContext().getApplicationInfo().loadLabel(getContext().getPackageManager()).toString();
        ContentValues values = new ContentValues();
        values.put(MediaStore.MediaColumns.DISPLAY_NAME, call.getString("name"));
        values.put(MediaStore.MediaColumns.MIME_TYPE, call.getString("type"));
        values.put(MediaStore.MediaColumns.RELATIVE_PATH, Environment.DIRECTORY_PICTURES + "/" + album);
        // Nobody sees it before it is whole.
        values.put(MediaStore.MediaColumns.IS_PENDING, 1);
        Uri picture = null;
        try {
            byte[] bytes = Base64.decode(call.getString("data"), Base64.DEFAULT);
            picture = gallery.insert(MediaStore.Images.Media.EXTERNAL_CONTENT_URI, values);
            try (OutputStream output = gallery.openOutputStream(Objects.requireNonNull(picture))) {
                output.write(bytes);
            }
            values.clear();
            values.put(MediaStore.MediaColumns.IS_PENDING, 0);
            gallery.update(picture, values, null, null);
            call.resolve();
        } catch (IOException | RuntimeException error) {
            call.reject("The picture could not be saved: " + error, error);
            if (picture != null) drop(picture);
        }
    }

    /** On a full phone this can fail, too. The phone itself then deletes what is unfinished after a week. */
    private void drop(Uri picture) {
        try {
            getContext().getContentResolver().delete(picture, null, null);
        } catch (RuntimeException error) {
            Log.w("PhonePlugin", "An unfinished picture stays", error);
        }
    }

    /** The application's own page, with its permissions. */
    @PluginMethod
    public void openSettings(PluginCall call) {
        Uri application = Uri.fromParts("package", getContext().getPackageName(), null);
        onScreen(call, () -> getActivity().startActivity(new Intent(Settings.ACTION_APPLICATION_DETAILS_SETTINGS, application)));
    }

    @PluginMethod
    public void isStorageAtRisk(PluginCall call) {
        call.resolve(new JSObject().put("value", KeptStorage.isAtRisk(getContext())));
    }

    /** Windows may only be changed by the thread that draws them, where an error would end the application. */
    private void onScreen(PluginCall call, Runnable change) {
        getActivity().runOnUiThread(() -> {
            try {
                change.run();
                call.resolve();
            } catch (RuntimeException error) {
                call.reject(error.toString(), error);
            }
        });
    }
}
