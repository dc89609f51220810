package com.orvane.app.wxapi;

import ee.forgr.plugin.capacitor_wechat.WechatResponseActivity;

/** WeChat comes back here from a payment. It looks for this very name. */
public class WXPayEntryActivity extends WechatResponseActivity {}
