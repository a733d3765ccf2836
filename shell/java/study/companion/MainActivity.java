package study.companion;

import android.content.Intent;
import android.os.Bundle;
import androidx.activity.EdgeToEdge;
import androidx.core.view.WindowCompat;
import androidx.core.view.WindowInsetsControllerCompat;
import com.getcapacitor.BridgeActivity;

public class MainActivity extends BridgeActivity {

    @Override
    protected void onCreate(Bundle savedInstanceState) {
        // From the list of recent applications, or after the phone has ended this one, Android starts it again with what
        // it was first opened by. That may be a tap on a notification of yesterday.
        boolean isRepeated = (getIntent().getFlags() & Intent.FLAG_ACTIVITY_LAUNCHED_FROM_HISTORY) != 0;
        if (isRepeated || savedInstanceState != null) setIntent(new Intent(Intent.ACTION_MAIN));
        KeptStorage.mark(this);
        registerPlugin(PhonePlugin.class);
        super.onCreate(savedInstanceState);
        // On newer phones the window reaches below the system's bars in any case. Where it does, Capacitor keeps the page
        // clear of them and of the keyboard.
        EdgeToEdge.enable(this);
        // Where a page has hidden them, a swipe shows them for a moment.
        WindowCompat.getInsetsController(getWindow(), getWindow().getDecorView()).setSystemBarsBehavior(
            WindowInsetsControllerCompat.BEHAVIOR_SHOW_TRANSIENT_BARS_BY_SWIPE
        );
    }
}
