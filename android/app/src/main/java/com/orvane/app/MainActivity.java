package com.orvane.app;

import android.content.Intent;
import android.os.Bundle;
import com.getcapacitor.BridgeActivity;

public class MainActivity extends BridgeActivity {

    /** From the list of recent apps, or after it was short of memory, Android starts the app with its old link once more. */
    @Override
    protected void onCreate(Bundle savedInstanceState) {
        boolean isOld = (getIntent().getFlags() & Intent.FLAG_ACTIVITY_LAUNCHED_FROM_HISTORY) != 0;
        if (savedInstanceState != null || isOld) getIntent().setData(null);
        registerPlugin(AlipayPlugin.class);
        super.onCreate(savedInstanceState);
    }
}
