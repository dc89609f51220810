package com.orvane.app.wxapi;

import ee.forgr.plugin.capacitor_wechat.WechatResponseActivity;

/** WeChat comes back here from a login or a share. It looks for this very name. */
public class WXEntryActivity extends WechatResponseActivity {}
