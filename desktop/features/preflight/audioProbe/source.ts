/**
 * Asks Windows' Core Audio for every output and who plays on it. PowerShell compiles it, as C# 5 and nothing newer; the
 * interfaces name all methods up to the last one used, since they are found by their place.
 */
export const SOURCE = String.raw`
using System;
using System.Diagnostics;
using System.Globalization;
using System.Runtime.InteropServices;
using System.Text;

namespace SendaroAudio {
  [ComImport, Guid("BCDE0395-E52F-467C-8E3D-C4579291692E")]
  class MMDeviceEnumerator { }

  [ComImport, Guid("A95664D2-9614-4F35-A746-DE8DB63617E6"), InterfaceType(ComInterfaceType.InterfaceIsIUnknown)]
  interface IMMDeviceEnumerator {
    [PreserveSig] int EnumAudioEndpoints(int dataFlow, int stateMask, out IMMDeviceCollection devices);
    [PreserveSig] int GetDefaultAudioEndpoint(int dataFlow, int role, out IMMDevice device);
  }

  [ComImport, Guid("0BD7A1BE-7A1A-44DB-8397-CC5392387B5E"), InterfaceType(ComInterfaceType.InterfaceIsIUnknown)]
  interface IMMDeviceCollection {
    [PreserveSig] int GetCount(out uint count);
    [PreserveSig] int Item(uint index, out IMMDevice device);
  }

  [ComImport, Guid("D666063F-1587-4E43-81F1-B948E807363F"), InterfaceType(ComInterfaceType.InterfaceIsIUnknown)]
  interface IMMDevice {
    [PreserveSig] int Activate(ref Guid id, int context, IntPtr parameters, [MarshalAs(UnmanagedType.IUnknown)] out object instance);
    [PreserveSig] int OpenPropertyStore(int access, out IPropertyStore properties);
    [PreserveSig] int GetId([MarshalAs(UnmanagedType.LPWStr)] out string id);
  }

  [StructLayout(LayoutKind.Sequential, Pack = 4)]
  struct PropertyKey { public Guid Format; public int Id; }

  [StructLayout(LayoutKind.Sequential)]
  struct PropVariant { public ushort Type; public ushort A, B, C; public IntPtr Value; public IntPtr More; }

  [ComImport, Guid("886D8EEB-8CF2-4446-8D02-CDBA1DBDCF99"), InterfaceType(ComInterfaceType.InterfaceIsIUnknown)]
  interface IPropertyStore {
    [PreserveSig] int GetCount(out uint count);
    [PreserveSig] int GetAt(uint index, out PropertyKey key);
    [PreserveSig] int GetValue(ref PropertyKey key, out PropVariant value);
  }

  [ComImport, Guid("5CDF2C82-841E-4546-9722-0CF74078229A"), InterfaceType(ComInterfaceType.InterfaceIsIUnknown)]
  interface IAudioEndpointVolume {
    [PreserveSig] int RegisterControlChangeNotify(IntPtr notify);
    [PreserveSig] int UnregisterControlChangeNotify(IntPtr notify);
    [PreserveSig] int GetChannelCount(out uint count);
    [PreserveSig] int SetMasterVolumeLevel(float level, ref Guid context);
    [PreserveSig] int SetMasterVolumeLevelScalar(float level, ref Guid context);
    [PreserveSig] int GetMasterVolumeLevel(out float level);
    [PreserveSig] int GetMasterVolumeLevelScalar(out float level);
    [PreserveSig] int SetChannelVolumeLevel(uint channel, float level, ref Guid context);
    [PreserveSig] int SetChannelVolumeLevelScalar(uint channel, float level, ref Guid context);
    [PreserveSig] int GetChannelVolumeLevel(uint channel, out float level);
    [PreserveSig] int GetChannelVolumeLevelScalar(uint channel, out float level);
    [PreserveSig] int SetMute([MarshalAs(UnmanagedType.Bool)] bool muted, ref Guid context);
    [PreserveSig] int GetMute([MarshalAs(UnmanagedType.Bool)] out bool muted);
  }

  [ComImport, Guid("77AA99A0-1BD6-484F-8BC7-2C654C9A9B6F"), InterfaceType(ComInterfaceType.InterfaceIsIUnknown)]
  interface IAudioSessionManager2 {
    [PreserveSig] int GetAudioSessionControl(IntPtr session, int flags, out IntPtr control);
    [PreserveSig] int GetSimpleAudioVolume(IntPtr session, int flags, out IntPtr volume);
    [PreserveSig] int GetSessionEnumerator(out IAudioSessionEnumerator sessions);
  }

  [ComImport, Guid("E2F5BB11-0570-40CA-ACDD-3AA01277DEE8"), InterfaceType(ComInterfaceType.InterfaceIsIUnknown)]
  interface IAudioSessionEnumerator {
    [PreserveSig] int GetCount(out int count);
    [PreserveSig] int GetSession(int index, [MarshalAs(UnmanagedType.IUnknown)] out object session);
  }

  [ComImport, Guid("BFB7FF88-7239-4FC9-8FA2-07C950BE9C6D"), InterfaceType(ComInterfaceType.InterfaceIsIUnknown)]
  interface IAudioSessionControl2 {
    [PreserveSig] int GetState(out int state);
    [PreserveSig] int GetDisplayName(out IntPtr name);
    [PreserveSig] int SetDisplayName(IntPtr name, ref Guid context);
    [PreserveSig] int GetIconPath(out IntPtr path);
    [PreserveSig] int SetIconPath(IntPtr path, ref Guid context);
    [PreserveSig] int GetGroupingParam(out Guid group);
    [PreserveSig] int SetGroupingParam(ref Guid group, ref Guid context);
    [PreserveSig] int RegisterAudioSessionNotification(IntPtr notify);
    [PreserveSig] int UnregisterAudioSessionNotification(IntPtr notify);
    [PreserveSig] int GetSessionIdentifier(out IntPtr id);
    [PreserveSig] int GetSessionInstanceIdentifier(out IntPtr id);
    [PreserveSig] int GetProcessId(out uint id);
  }

  [ComImport, Guid("87CE5498-68D6-44E5-9215-6DA47EF883D8"), InterfaceType(ComInterfaceType.InterfaceIsIUnknown)]
  interface ISimpleAudioVolume {
    [PreserveSig] int SetMasterVolume(float level, ref Guid context);
    [PreserveSig] int GetMasterVolume(out float level);
    [PreserveSig] int SetMute([MarshalAs(UnmanagedType.Bool)] bool muted, ref Guid context);
    [PreserveSig] int GetMute([MarshalAs(UnmanagedType.Bool)] out bool muted);
  }

  public static class Probe {
    const int Render = 0, Console = 0, Active = 1, Read = 0, AllServers = 23;
    const ushort WideString = 31;

    static void Check(int result) { if (result != 0) Marshal.ThrowExceptionForHR(result); }

    static T Activate<T>(IMMDevice device) where T : class {
      Guid id = typeof(T).GUID;
      object instance;
      return device.Activate(ref id, AllServers, IntPtr.Zero, out instance) == 0 ? instance as T : null;
    }

    static string NameOf(IMMDevice device) {
      IPropertyStore properties;
      if (device.OpenPropertyStore(Read, out properties) != 0) return "";
      PropertyKey key = new PropertyKey { Format = new Guid("A45C254E-DF1C-4EFD-8020-67D146A850E0"), Id = 14 };
      PropVariant value;
      if (properties.GetValue(ref key, out value) != 0 || value.Type != WideString) return "";
      string name = Marshal.PtrToStringUni(value.Value);
      Marshal.FreeCoTaskMem(value.Value);
      return name ?? "";
    }

    public static string Quote(string text) {
      StringBuilder json = new StringBuilder("\"");
      foreach (char one in text) {
        if (one == '"' || one == '\\') json.Append('\\').Append(one);
        else if (one < ' ') json.Append("\\u").Append(((int)one).ToString("x4"));
        else json.Append(one);
      }
      return json.Append('"').ToString();
    }
    public static string Number(float value) { return value.ToString("0.###", CultureInfo.InvariantCulture); }
    static string Truth(bool value) { return value ? "true" : "false"; }

    static string Session(object session) {
      IAudioSessionControl2 control = session as IAudioSessionControl2;
      uint id = 0;
      if (control == null || control.GetProcessId(out id) < 0 || id == 0) return null;
      string name;
      try { using (Process process = Process.GetProcessById((int)id)) name = process.ProcessName; }
      catch { return null; }
      int state;
      if (control.GetState(out state) != 0) state = 0;
      float volume = 1;
      bool muted = false;
      ISimpleAudioVolume simple = session as ISimpleAudioVolume;
      if (simple != null) {
        if (simple.GetMasterVolume(out volume) != 0) volume = 1;
        if (simple.GetMute(out muted) != 0) muted = false;
      }
      return "{\"process\":" + Quote(name) + ",\"pid\":" + id + ",\"state\":" + state
        + ",\"volume\":" + Number(volume) + ",\"muted\":" + Truth(muted) + "}";
    }

    static string Sessions(IMMDevice device) {
      StringBuilder json = new StringBuilder();
      try {
        IAudioSessionManager2 manager = Activate<IAudioSessionManager2>(device);
        IAudioSessionEnumerator sessions;
        int count;
        if (manager == null || manager.GetSessionEnumerator(out sessions) != 0) return "";
        if (sessions.GetCount(out count) != 0) return "";
        for (int index = 0; index < count; index++) {
          object session;
          if (sessions.GetSession(index, out session) != 0) continue;
          string text = Session(session);
          if (text != null) json.Append(json.Length > 0 ? "," : "").Append(text);
        }
      } catch { }
      return json.ToString();
    }

    static string Device(IMMDevice device, string usual) {
      string id;
      if (device.GetId(out id) != 0) id = "";
      float volume = -1;
      bool muted = false;
      IAudioEndpointVolume endpoint = Activate<IAudioEndpointVolume>(device);
      if (endpoint == null || endpoint.GetMasterVolumeLevelScalar(out volume) != 0 || endpoint.GetMute(out muted) < 0) {
        volume = -1;
        muted = false;
      }
      return "{\"name\":" + Quote(NameOf(device)) + ",\"isDefault\":" + Truth(id != "" && id == usual)
        + ",\"volume\":" + Number(volume) + ",\"muted\":" + Truth(muted)
        + ",\"sessions\":[" + Sessions(device) + "]}";
    }

    public static string Run() {
      IMMDeviceEnumerator all = (IMMDeviceEnumerator)(object)new MMDeviceEnumerator();
      string usual = "";
      IMMDevice device;
      if (all.GetDefaultAudioEndpoint(Render, Console, out device) == 0 && device != null) device.GetId(out usual);
      IMMDeviceCollection devices;
      uint count;
      Check(all.EnumAudioEndpoints(Render, Active, out devices));
      Check(devices.GetCount(out count));
      StringBuilder json = new StringBuilder("{\"devices\":[");
      for (uint index = 0; index < count; index++) {
        if (devices.Item(index, out device) != 0) continue;
        json.Append(index > 0 ? "," : "").Append(Device(device, usual));
      }
      return json.Append("]}").ToString();
    }
  }
}
`;
