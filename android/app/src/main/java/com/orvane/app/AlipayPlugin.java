package com.orvane.app;

import com.alipay.sdk.app.PayTask;
import com.getcapacitor.JSObject;
import com.getcapacitor.Plugin;
import com.getcapacitor.PluginCall;
import com.getcapacitor.PluginMethod;
import com.getcapacitor.annotation.CapacitorPlugin;
import java.util.Map;

@CapacitorPlugin(name = "orvappAlipay")
public class AlipayPlugin extends Plugin {

    /** Alipay's call lasts until the person comes back, and all plug-ins share one thread: it gets its own. */
    @PluginMethod
    public void pay(PluginCall call) {
        new Thread(() -> {
            try {
                Map<String, String> answer = new PayTask(getActivity()).payV2(call.getString("orderInfo"), true);
                call.resolve(new JSObject().put("resultStatus", answer.get("resultStatus")).put("memo", answer.get("memo")));
            } catch (RuntimeException error) {
                call.reject("Alipay failed", error);
            }
        }).start();
    }
}
